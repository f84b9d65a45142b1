import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { lostFendleIdsSql } from '../../reads/sharing/endedShares'
import { changeFendlesOfNotes } from '../notes/fileNotes'
import type { FendleChange } from '../notes/setNoteFendles'
import type { WriteContext } from '../runWrite'

/**
 * Removes the person's own notes from a fendle that they no longer have access to, and from the nested fendles that
 * they lost with it.
 */
export async function removeOwnNotes(
  ctx: WriteContext,
  fendleId: FendleId,
): Promise<FendleChange[]> {
  const filings = await ctx.tx.getAll<{ noteId: NoteId; on: FendleId }>(
    Sql`SELECT i.id AS noteId, ic.category_id AS "on" FROM ended_shares e
      JOIN item_categories ic ON ic.category_id IN ${lostFendleIdsSql(Sql`e`)}
      JOIN items i ON i.id = ic.item_id
    WHERE e.id = ? AND ic.deleted_at IS NULL AND i.deleted_at IS NULL`,
    [fendleId],
  )
  const noteIds = [...new Set(filings.map(({ noteId }) => noteId))]
  return changeFendlesOfNotes(ctx, { noteIds, added: [], removed: filings.map(({ on }) => on) })
}
