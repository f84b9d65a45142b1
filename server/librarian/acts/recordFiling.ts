import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { inboxIdOf } from '../../operations/fendleDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts, librarian_changes } from '../../storage/serverTables'
import { activityStart } from './activity'
import { type Filings, filingsOf } from './filings'

/**
 * Records where a new note was filed, so that "What changed" can list and undo it. `change_set_id`
 * is null, because new notes are filed without a proposal.
 */
export function recordFiling(
  { rows, now }: { rows: AccountRows; now: string },
  noteId: NoteId,
  before: Filings,
): void {
  const after = filingsOf(rows, { kind: 'note', id: noteId })
  if (isSameValue(before, after)) return
  const categoryIds = after.map(([fendleId]) => fendleId)
  const id = newId()
  rows.insert(librarian_acts, {
    id,
    change_set_id: null,
    position: 0,
    op_type: 'move_item',
    payload: { itemId: noteId, categoryIds },
    seen: { notes: { [noteId]: before } },
    status: 'applied',
    applied_at: now,
    applied_by: 'librarian',
    moved: 1,
    created_at: now,
  })
  // If the note was on no fendle before, an undo puts it into the Inbox.
  const inboxId: FendleId | null = inboxIdOf(rows)
  const filings: Filings = before.length > 0 || !inboxId ? before : [[inboxId, 'llm']]
  const change = { id: newId(), act_id: id, kind: 'note', subject_id: noteId }
  rows.insert(librarian_changes, { ...change, before: { filings, isGuess: false }, after })
  forgetOldFilings(rows)
}

/** Filings that were undone are kept, so that the note isn't filed on the same fendle again. */
function forgetOldFilings(rows: AccountRows): void {
  const old = Sql`"change_set_id" IS NULL AND "status" = 'applied' AND "applied_at" < ?`
  const oldest = { order: Sql`"applied_at"`, limit: 20 }
  for (const { id } of rows.first(librarian_acts, oldest, old, activityStart())) {
    for (const change of rows.where(librarian_changes, Sql`"act_id" = ?`, id)) {
      rows.remove(librarian_changes, change.id)
    }
    rows.remove(librarian_acts, id)
  }
}
