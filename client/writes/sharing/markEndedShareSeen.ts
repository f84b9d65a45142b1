import { writeLibraryFact } from '../../database/libraryFactTable'
import { type EndedShare, SEEN_END_PREFIX } from '../../reads/sharing/endedShares'
import type { WriteContext } from '../runWrite'

/** Hides Home's notice that a share has ended. */
export function markEndedShareSeen(
  { tx }: WriteContext,
  { id, endedAt }: Pick<EndedShare, 'id' | 'endedAt'>,
): Promise<void> {
  return writeLibraryFact(tx, SEEN_END_PREFIX + id, endedAt)
}
