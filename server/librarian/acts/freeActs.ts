import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { liveFendle } from '../../operations/fendleTwins'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_changes } from '../../storage/serverTables'
import { filingsOf, isInbox } from './filings'

/**
 * Whether a note may be moved without asking: only out of the Inbox, never again once the person put
 * it back, and never to where others would see it.
 */
export function isMovedFreely(rows: AccountRows, noteId: NoteId, toIds: FendleId[]): boolean {
  const filings = filingsOf(rows, { kind: 'note', id: noteId })
  const isInInboxAlone = filings.length > 0 && filings.every(([id]) => isInbox(rows, id))
  return (
    isInInboxAlone && !wasPutBack(rows, noteId) && !toIds.some((id) => isSharedFendle(rows, id))
  )
}

/** With "Undo", or by hand: then it lies no longer where it had been put, though that fendle is there. */
function wasPutBack(rows: AccountRows, noteId: NoteId): boolean {
  const undone = Sql`"subject_id" = ? AND "undone_at" IS NOT NULL`
  if (rows.where(librarian_changes, undone, noteId).length > 0) return true
  const takenOff = Sql`"item_id" = ? AND "assigned_by" = 'llm' AND "deleted_at" IS NOT NULL`
  return rows
    .where(noteFilings, takenOff, noteId)
    .some(({ category_id: id }) => !isInbox(rows, id) && liveFendle(rows, id))
}

export function isSharedFendle(rows: AccountRows, id: FendleId): boolean {
  return ownSharedFendles(rows).has(id)
}
