import { readDeviceStates, writeClientState } from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'

const PREFIX = 'fendle-kept:'

/**
 * Two devices may make a fendle of one name while apart. The server keeps the first and says so; the
 * rows that name the other one follow with the next download.
 */
export function rememberKeptFendle(tx: LibraryTransaction, fendleId: string, keptId: string) {
  return writeClientState(tx, PREFIX + fendleId, keptId)
}

/** The fendles as the server knows them, each once. */
export async function keptFendles(tx: LibraryReader, ids: readonly string[]): Promise<string[]> {
  const names = ids.map((id) => PREFIX + id)
  const kept = await readDeviceStates(tx, names)
  return [...new Set(ids.map((id) => kept.get(PREFIX + id) ?? id))]
}
