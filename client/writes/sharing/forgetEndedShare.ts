import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { ended_shares } from '@fendles/core/schema/sharingTables'
import type { WriteContext } from '../runWrite'

/**
 * Call this when the person has accepted a new invitation. The server removes the row too, but until that is downloaded,
 * the app would still say that the person was removed, and offer to take their notes off.
 */
export async function forgetEndedShare(
  { bulk, remove }: WriteContext,
  id: FendleId | NoteId,
): Promise<void> {
  await bulk(() => remove(ended_shares, id))
}
