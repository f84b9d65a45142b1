import { z } from 'zod'
import { receiptTitle } from '../librarian/receiptTitle'
import type { AppliedChatAction } from '../wire/chat'
import { count } from '../wording/count'
import { partOf } from './changeSetRow'

export type UndoState =
  | { kind: 'none' | 'pending' | 'undone' | 'gone' | 'failed' }
  /** `message` is the server's explanation. */
  | { kind: 'refused'; message: string }

const failureSchema = z.object({
  status: z.number().nullable(),
  body: z.object({ message: z.string() }).optional().catch(undefined),
})

export function undoErrorView(error: unknown): UndoState {
  const { status, body } = failureSchema.safeParse(error).data ?? {}
  if (status === 409) return { kind: 'undone' }
  if (status === 404) return { kind: 'gone' }
  if (status === 422 && body) return { kind: 'refused', message: body.message }
  return { kind: 'failed' }
}

/** One line about a change that the Librarian made while answering. */
export type ChatReceipt = {
  id: string
  title: string
  note: string | null
  undone: boolean
  undoable: boolean
}

export function chatReceipt(
  applied: AppliedChatAction,
  undo: UndoState,
  reader: { now: Date; zone: string },
): ChatReceipt {
  const { id, summary, payload } = applied.action
  const title = receiptTitle({ summary, detail: payload }, reader)
  return { id, title, ...appliedActionView(applied, undo) }
}

function appliedActionView({ action, undoToken }: AppliedChatAction, undo: UndoState) {
  const withoutUndo = { note: null, undone: false, undoable: false }
  if (undo.kind === 'undone' || action.status === 'undone') return { ...withoutUndo, undone: true }
  if (undo.kind === 'pending') return withoutUndo
  if (undo.kind === 'refused') return { ...withoutUndo, note: undo.message }
  if (undo.kind === 'gone' || undoToken === undefined) {
    return { ...withoutUndo, note: 'This change is no longer reversible from here.' }
  }
  const note = undo.kind === 'failed' ? 'Couldn’t undo — tap to try again.' : null
  return { ...withoutUndo, note, undoable: true }
}

/** Combines several changes into one line with one Undo button. */
export function receiptOfAll(receipts: readonly ChatReceipt[]): ChatReceipt {
  const undone = receipts.filter((receipt) => receipt.undone).length
  const isPart = undone > 0 && undone < receipts.length
  const notes = new Set(receipts.flatMap(({ note }) => note ?? []))
  if (isPart) notes.add(`${partOf('Undone', undone, receipts.length)}.`)
  return {
    id: receipts[0]?.id ?? '',
    title: count(receipts.length, 'change'),
    note: [...notes].join(' ') || null,
    undone: undone === receipts.length,
    undoable: receipts.some(({ undoable }) => undoable),
  }
}
