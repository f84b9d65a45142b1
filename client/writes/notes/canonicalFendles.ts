import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { readLibraryFacts, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { libraryFactRead } from '../../reads/libraryFactReads'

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
  return writeLibraryFact(tx, PREFIX + fendleId, keptId)
}

/** The id that the server kept instead of this fendle, if there is one. */
export const canonicalFendleRead = (fendleId: FendleId) => libraryFactRead(PREFIX + fendleId)

/** Maps the ids of duplicate fendles to the ids that the server kept. Leaves out all other fendles. */
export async function canonicalFendleIds(
  tx: LibraryReader,
  ids: readonly FendleId[],
): Promise<Map<FendleId, FendleId>> {
  const names = ids.map((id) => PREFIX + id)
  const kept = await readLibraryFacts(tx, names)
  return new Map([...kept].map(([name, id]) => [idFrom(name.slice(PREFIX.length)), idFrom(id)]))
}
