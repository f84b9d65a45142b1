import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { changeLibraryFacts } from '@fendles/client/writes/changeLibraryFacts'
import { phoneClient } from './phoneClient'

// Long-running work must pass the library it started with, because another account's library may be open when it ends.

type Change = { value: string | null }

/**
 * Changes that aren't written to the file yet, because it is busy, for example with a download. `readFact` includes
 * them, so that a screen shows the new value immediately.
 */
const underway = new WeakMap<LibraryClient, Map<string, Change>>()

export async function readFact(name: string, client = phoneClient()): Promise<string | null> {
  const change = underway.get(client)?.get(name)
  return change ? change.value : readLibraryFact(client.db, name)
}

/** Null removes the fact. */
export async function writeFact(
  name: string,
  value: string | null,
  client = phoneClient(),
): Promise<void> {
  const changes = underway.get(client) ?? new Map<string, Change>()
  const change = { value }
  underway.set(client, changes.set(name, change))
  try {
    await changeLibraryFacts(client, (facts) => facts.set(name, value))
  } finally {
    // If the fact was changed again, the newer change stays until it is written too.
    if (changes.get(name) === change) changes.delete(name)
  }
}
