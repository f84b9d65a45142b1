import type { PushResult } from '@fendles/core/wire/push'
import {
  NOTE_LOOK_REFUSED_CODE,
  REFUSAL_CODES,
  SYNC_PUSH_NOT_STARTED_CODE,
} from '@fendles/core/wire/refusals'

type ResultKind =
  | { kind: 'done' }
  | { kind: 'refused'; code: string; message?: string }
  /** The server may accept the operation later. `notStarted` doesn't count as a failed attempt. */
  | { kind: 'retry'; message?: string; notStarted?: true }

export function classifyResult({ result, code, message }: PushResult): ResultKind {
  // A `note_look` only reports that the person has seen a note, so its refusal doesn't matter.
  if (result !== 'error' || code === NOTE_LOOK_REFUSED_CODE) return { kind: 'done' }
  if (code !== undefined && REFUSAL_CODES.includes(code)) return { kind: 'refused', code, message }
  if (code === SYNC_PUSH_NOT_STARTED_CODE) return { kind: 'retry', message, notStarted: true }
  return { kind: 'retry', message }
}
