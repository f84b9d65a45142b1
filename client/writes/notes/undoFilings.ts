import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { FendleRuleError } from '../fendles/fendleRuleError'
import type { WriteContext } from '../runWrite'
import { chooseNoteFendles } from './fileNotes'
import { fendlesOfNote } from './noteFilings'
import type { FendleChange } from './setNoteFendles'

type SeenFiling = { noteId: NoteId; fendleId: FendleId; filedAt: string }

/** Undoes automatic filings. Throws if one of them has changed since, and then undoes none. */
export async function undoFilings(
  ctx: WriteContext,
  filings: readonly SeenFiling[],
): Promise<FendleChange[]> {
  for (const { noteId, fendleId, filedAt } of filings) {
    const isUnchanged = await ctx.tx.get(
      Sql`SELECT 1 FROM item_categories WHERE item_id = ? AND category_id = ? AND created_at = ?
        AND deleted_at IS NULL AND assigned_by IS NOT 'user'`,
      [noteId, fendleId, filedAt],
    )
    if (!isUnchanged)
      throw new FendleRuleError('This filing has changed since. Open the note to see it.')
  }
  const changes: FendleChange[] = []
  for (const { noteId, fendleId } of filings) {
    const staying = (await fendlesOfNote(ctx.tx, noteId)).filter((id) => id !== fendleId)
    const change = await chooseNoteFendles(ctx, { noteId, fendles: staying })
    if (change) changes.push(change)
  }
  return changes
}
