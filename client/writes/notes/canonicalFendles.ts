import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { readClientStates, writeClientState } from '../../database/clientState'
import type { LibraryReader, LibraryTransaction } from '../../database/port'

const PREFIX = 'fendle-kept:'

/**
 * Two devices may create the same fendle while offline. Unless the first is already shared, the server only keeps that
 * one and returns its id to the device that created the second. Until the next download, that device's rows still
 * contain the second id.
 */
export function rememberCanonicalFendle(
  tx: LibraryTransaction,
  fendleId: FendleId,
  keptId: FendleId,
) {
  return writeClientState(tx, PREFIX + fendleId, keptId)
}

/** Maps the ids of duplicate fendles to the ids that the server kept. Leaves out all other fendles. */
export async function canonicalFendleIds(
  tx: LibraryReader,
  ids: readonly FendleId[],
): Promise<Map<FendleId, FendleId>> {
  const names = ids.map((id) => PREFIX + id)
  const kept = await readClientStates(tx, names)
  return new Map([...kept].map(([name, id]) => [idFrom(name.slice(PREFIX.length)), idFrom(id)]))
}
