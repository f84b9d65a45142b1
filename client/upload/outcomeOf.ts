import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import {
  NOTE_LOOK_REFUSED_CODE,
  REFUSAL_CODES,
  SHARE_CAPTURE_REFUSAL_CODES,
  SYNC_PUSH_NOT_STARTED_CODE,
} from '@fendles/core/wire/refusals'
import type { Refusal } from '../writes/settleStep'
import type { PushAnswer } from './pushSender'

export type Outcome =
  | { kind: 'sent'; result: PushResult }
  | { kind: 'refused'; refusal: Refusal }
  /**
   * The operation stays in the queue and is sent again later. `counts` is true if this was a failed
   * attempt. After too many failed attempts, the operation is refused.
   */
  | { kind: 'postponed'; counts: boolean; result: PushResult }

export function outcomeOf(op: OutboxOp, result: PushAnswer): Outcome {
  if (result === 'unreadable') {
    const message = 'The server could not read this change.'
    return { kind: 'refused', refusal: { reason: 'not_understood', message } }
  }
  const { code, message } = result
  // A `note_look` only reports that the person has seen a note, so its refusal doesn't matter.
  const isAccepted = result.result !== 'error' || code === NOTE_LOOK_REFUSED_CODE
  if (isAccepted && isDeletionOfDuplicate(op, result)) {
    const kept = { code: 'original_kept', message: keptOriginalMessage(op), result }
    return { kind: 'refused', refusal: { reason: 'server_refused', ...kept } }
  }
  if (isAccepted || doesServerHaveNote(op, result)) return { kind: 'sent', result }
  if (code !== undefined && REFUSAL_CODES.includes(code)) {
    return { kind: 'refused', refusal: { reason: 'server_refused', code, message, result } }
  }
  return { kind: 'postponed', counts: code !== SYNC_PUSH_NOT_STARTED_CODE, result }
}

/** Some refusals of a note from the share sheet mean that the server already has the note. */
function doesServerHaveNote({ entity, op }: OutboxOp, { code = '' }: PushResult): boolean {
  if (entity !== 'share_capture' || op !== 'upsert') return false
  const [, refusal] = Object.entries(SHARE_CAPTURE_REFUSAL_CODES).find(([c]) => c === code) ?? []
  return refusal?.serverHoldsLiveNote ?? false
}

/**
 * Whether the operation deletes a duplicate that the server has merged into the original. The server then keeps the
 * original.
 */
function isDeletionOfDuplicate(
  { entity, entityId, op }: OutboxOp,
  { canonicalId }: PushResult,
): boolean {
  const isMergeable = entity === 'entity' || entity === 'category'
  return isMergeable && op === 'delete' && canonicalId !== undefined && canonicalId !== entityId
}

function keptOriginalMessage({ entity }: OutboxOp): string {
  return entity === 'category'
    ? 'This fendle was a second copy of one you already have. Fendles kept the one you have, with its notes, and deleted nothing.'
    : 'This was a second copy of a task or place you already have. Fendles kept the one you have and deleted nothing.'
}
