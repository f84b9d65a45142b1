import { isoNow } from '@fendles/core/dates/rowTime'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { STALE_NOTE_TEXT_CODE } from '../schema/refusedNote'
import type { SettleStep } from '../writes/settleStep'
import { storeRefusal } from './refusedWrites'

const CHANGED_ELSEWHERE = 'This note was changed elsewhere before your words arrived. '
const CHANGED_BY_TICK = 'A task that you ticked changed this note after you wrote these words. '
const KEPT = 'The note stays as it is now, and your words are kept here.'

/** Tells the person when the server ignored a note's text or title because it was based on an old version. */
export function reportStaleNoteText(): SettleStep {
  const tickedAt = new Map<string, number>()
  return {
    async sent(tx, op, result) {
      if (op.entity === 'task_action' && result.result === 'applied') {
        for (const { entity, entityId, clientUpdatedAt } of op.payload.operations) {
          if (entity === 'item') tickedAt.set(entityId, Date.parse(clientUpdatedAt))
        }
      }
      if (result.result !== 'stale' || !changesText(op)) return
      const isTicked = (tickedAt.get(op.entityId) ?? 0) >= Date.parse(op.clientUpdatedAt)
      const message = (isTicked ? CHANGED_BY_TICK : CHANGED_ELSEWHERE) + KEPT
      const refusal = { reason: 'server_refused', code: STALE_NOTE_TEXT_CODE, message } as const
      await storeRefusal(tx, op, refusal, isoNow())
    },
  }
}

function changesText(op: OutboxOp): boolean {
  if (op.entity !== 'item' || op.op !== 'upsert') return false
  // If the title was only removed, there are no words to keep.
  return op.payload.content !== undefined || Boolean(op.payload.title)
}
