import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { deleteFendle } from './deleteFendle'

/** Deletes a fendle that was just created, without offering to restore it. */
export async function undoNewFendle(ctx: WriteContext, fendleId: FendleId): Promise<void> {
  await deleteFendle(ctx, fendleId)
  await ctx.tx.execute(Sql`DELETE FROM fendle_delete_receipts WHERE category_id = ?`, [fendleId])
}
