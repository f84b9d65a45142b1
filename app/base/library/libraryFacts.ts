import {
  readClientState,
  readClientStates,
  readClientStatesWithPrefix,
} from '@fendles/client/database/clientState'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { changeDeviceState, type DeviceStateChange } from '@fendles/client/writes/deviceState'
import { PhoneClientNotOpenError, phoneClient } from './phoneClient'

// Settings, drafts and other small texts that aren't synced, stored in the account's library file. Long-running work must
// pass the library it started with, because another account's library may be open when it ends.

type Change = { value: string | null }

/**
 * Changes that aren't written to the file yet, because it is busy, for example with a download. The read functions
 * below include them, so that a screen shows the new value immediately.
 */
const underway = new WeakMap<LibraryClient, Map<string, Change>>()

export async function readFact(name: string, client = phoneClient()): Promise<string | null> {
  const change = underway.get(client)?.get(name)
  return change ? change.value : readClientState(client.db, name)
}

/** Names without a value are missing from the map. */
export async function readFacts(
  names: string[],
  client = phoneClient(),
): Promise<Map<string, string>> {
  return withChanges(client, readClientStates(client.db, names), (name) => names.includes(name))
}

export async function readFactsWithPrefix(
  prefix: string,
  client = phoneClient(),
): Promise<Map<string, string>> {
  const reading = readClientStatesWithPrefix(client.db, prefix)
  return withChanges(client, reading, (name) => name.startsWith(prefix))
}

async function withChanges(
  client: LibraryClient,
  reading: Promise<Map<string, string>>,
  isRequested: (name: string) => boolean,
): Promise<Map<string, string>> {
  const changes = [...(underway.get(client) ?? [])].filter(([name]) => isRequested(name))
  const found = await reading
  for (const [name, { value }] of changes) {
    if (value === null) found.delete(name)
    else found.set(name, value)
  }
  return found
}

export function writeFact(name: string, value: string, client?: LibraryClient): Promise<void> {
  return changeFact(name, value, client)
}

export function removeFact(name: string, client?: LibraryClient): Promise<void> {
  return changeFact(name, null, client)
}

async function changeFact(
  name: string,
  value: string | null,
  client = phoneClient(),
): Promise<void> {
  const changes = underway.get(client) ?? new Map<string, Change>()
  const change = { value }
  underway.set(client, changes.set(name, change))
  try {
    await changeFacts(
      (facts) => (value === null ? facts.remove(name) : facts.set(name, value)),
      client,
    )
  } finally {
    // If the fact was changed again, the newer change stays until it is written too.
    if (changes.get(name) === change) changes.delete(name)
  }
}

/** Makes all changes in one transaction. */
export async function changeFacts<Result>(
  change: (facts: DeviceStateChange) => Promise<Result>,
  client = phoneClient(),
): Promise<Result> {
  const { userId } = client
  if (userId === null) throw new PhoneClientNotOpenError()
  return changeDeviceState(client.db, userId, change)
}
