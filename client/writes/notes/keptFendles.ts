import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { readDeviceStates, writeClientState } from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'

const PREFIX = 'fendle-kept:'

/**
 * Two devices may make a fendle of one name while apart. The server keeps the first and says so; the
 * rows that name the other one follow with the next download.
 */
export function rememberKeptFendle(tx: LibraryTransaction, fendleId: FendleId, keptId: FendleId) {
  return writeClientState(tx, PREFIX + fendleId, keptId)
}

/** Of fendles that the server knows by another id: which one that is. */
export async function keptFendleIds(
  tx: LibraryReader,
  ids: readonly FendleId[],
): Promise<Map<FendleId, FendleId>> {
  const names = ids.map((id) => PREFIX + id)
  const kept = await readDeviceStates(tx, names)
  return new Map([...kept].map(([name, id]) => [idFrom(name.slice(PREFIX.length)), idFrom(id)]))
}
