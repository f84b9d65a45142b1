import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'

export async function fendlesOfNote(tx: LibraryReader, noteId: NoteId): Promise<FendleId[]> {
  const filings = await tx.getAll<{ fendleId: FendleId }>(
    Sql`SELECT category_id AS fendleId FROM item_categories
    WHERE item_id = ? AND deleted_at IS NULL ORDER BY category_id`,
    [noteId],
  )
  return filings.map(({ fendleId }) => fendleId)
}

/** To change all fendles of a note, with undo, use `setNoteFendles`. */
export async function addNoteToFendle(
  ctx: WriteContext,
  noteId: NoteId,
  fendleId: FendleId,
): Promise<void> {
  await saveFiling(ctx, noteId, fendleId)
  const payload = { categoryId: fendleId, assignedBy: 'user' } as const
  await ctx.queue({ entity: 'item_category', entityId: noteId, op: 'upsert', payload })
}

export async function removeNoteFromFendle(
  ctx: WriteContext,
  noteId: NoteId,
  fendleId: FendleId,
): Promise<void> {
  const gone = { deleted_at: ctx.now, updated_at: ctx.now }
  await ctx.update(noteFilings, pairId(noteId, fendleId), gone)
  const payload = { categoryId: fendleId }
  await ctx.queue({ entity: 'item_category', entityId: noteId, op: 'delete', payload })
}

/** Changes only the local row. Restores the filing if it had been removed. */
export function saveFiling(ctx: WriteContext, noteId: NoteId, fendleId: FendleId): Promise<void> {
  return ctx.upsert(noteFilings, {
    id: pairId(noteId, fendleId),
    item_id: noteId,
    category_id: fendleId,
    assigned_by: 'user',
    created_at: ctx.now,
    updated_at: ctx.now,
    deleted_at: null,
  })
}
