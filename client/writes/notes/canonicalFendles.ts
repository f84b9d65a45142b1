import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { readClientStates, writeClientState } from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { deviceFactRead } from '../../reads/deviceFact'

const PREFIX = 'fendle-kept:'

/**
 * Two devices can each create a fendle "Books" while offline. If the server merges them, it keeps only the id `keptId`.
 * Rows on this device still contain `fendleId` until the next download.
 */
export function rememberCanonicalFendle(
  tx: LibraryTransaction,
  fendleId: FendleId,
  keptId: FendleId,
) {
  return writeClientState(tx, PREFIX + fendleId, keptId)
}

/** The id that the server kept instead of this fendle, if there is one. */
export const canonicalFendleRead = (fendleId: FendleId) => deviceFactRead(PREFIX + fendleId)

/** Maps the ids of duplicate fendles to the ids that the server kept. Leaves out all other fendles. */
export async function canonicalFendleIds(
  tx: LibraryReader,
  ids: readonly FendleId[],
): Promise<Map<FendleId, FendleId>> {
  const names = ids.map((id) => PREFIX + id)
  const kept = await readClientStates(tx, names)
  return new Map([...kept].map(([name, id]) => [idFrom(name.slice(PREFIX.length)), idFrom(id)]))
}
