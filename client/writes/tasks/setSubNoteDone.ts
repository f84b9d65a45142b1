import { notes } from '@fendles/core/schema/notes'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { WriteContext } from '../runWrite'

/** Ticks a note that stands under another one. */
export async function setSubNoteDone(
  ctx: WriteContext,
  noteId: string,
  { done }: { done: boolean },
): Promise<{ changed: boolean; parentNoteId: string | null }> {
  const note = await ctx.tx.get<{ status: string; parentNoteId: string | null }>(
    `SELECT status, parent_item_id AS parentNoteId FROM items
    WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  if (!note) {
    throw new WriteContractError(`Cannot tick a note that is not on this device (${noteId}).`)
  }
  const { parentNoteId } = note
  const status = done ? 'done' : 'open'
  if (note.status === status) return { changed: false, parentNoteId }
  await ctx.update(notes, noteId, { status, client_updated_at: ctx.now, updated_at: ctx.now })
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload: { status } })
  return { changed: true, parentNoteId }
}
