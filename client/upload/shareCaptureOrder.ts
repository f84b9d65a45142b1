import { recordOf } from '@fendles/core/values/recordOf'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { HoldRule } from '../writes/holdRule'

/**
 * Content from the share sheet can create a note or replace its text, so it must stay in order with other changes to
 * that note.
 */
export const shareCaptureOrder = {
  mustFollow(later: OutboxOp, earlier: OutboxOp) {
    if (isShare(later) === isShare(earlier)) return false
    const [share, other] = isShare(later) ? [later, earlier] : [earlier, later]
    const { itemId, noteId } = recordOf(other.payload)
    return [other.entityId, itemId, noteId].includes(share.entityId)
  },
} satisfies HoldRule

function isShare({ entity }: OutboxOp): boolean {
  return entity === 'share_capture'
}
