import { writeClientState } from '../../database/clientState'
import { type EndedShare, SEEN_END_PREFIX } from '../../reads/sharing/endedShares'
import type { WriteContext } from '../runWrite'

/** Removes the notice about an ended share from Home. */
export function markEndedShareSeen(
  { tx }: WriteContext,
  { id, endedAt }: Pick<EndedShare, 'id' | 'endedAt'>,
): Promise<void> {
  return writeClientState(tx, SEEN_END_PREFIX + id, endedAt)
}
