import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { setNotesStatus } from '../notes/setNotesStatus'
import type { WriteContext } from '../runWrite'

export async function setSubNoteDone(
  ctx: WriteContext,
  noteId: NoteId,
  { done }: { done: boolean },
): Promise<{ changed: boolean; parentNoteId: NoteId | null }> {
  const note = await ctx.tx.get<{ parentNoteId: NoteId | null }>(
    Sql`SELECT parent_item_id AS parentNoteId FROM items WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  if (!note) {
    throw new WriteContractError(`Cannot tick a note that is not on this device (${noteId}).`)
  }
  const changes = await setNotesStatus(ctx, [noteId], done ? 'done' : 'open')
  return { changed: changes.length > 0, parentNoteId: note.parentNoteId }
}
