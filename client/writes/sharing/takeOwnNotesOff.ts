import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { takeNotesOffFendle } from '../notes/fileNotes'
import type { FendleChange } from '../notes/setNoteFendles'
import type { WriteContext } from '../runWrite'

/** Takes the person's own notes off a fendle that they see no more. */
export async function takeOwnNotesOff(
  ctx: WriteContext,
  fendleId: FendleId,
): Promise<FendleChange[]> {
  const notes = await ctx.tx.getAll<{ id: NoteId }>(
    Sql`SELECT i.id FROM item_categories ic JOIN items i ON i.id = ic.item_id AND i.deleted_at IS NULL
    WHERE ic.category_id = ? AND ic.deleted_at IS NULL`,
    [fendleId],
  )
  const noteIds = notes.map(({ id }) => id)
  return takeNotesOffFendle(ctx, { noteIds, from: { fendleId, onlyHere: true } })
}
