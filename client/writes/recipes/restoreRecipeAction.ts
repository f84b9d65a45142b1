import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import type { Table } from '@fendles/core/schema/defineTable'
import type { LibraryTransaction, SqlRow } from '../../database/port'
import { decodeRow } from '../../reads/decodeRow'
import { tableByName } from '../../schema/tables'
import { runWriteIn, type WriteContext } from '../runWrite'
import {
  clearRecipeActionSnapshot,
  type RecipeActionSnapshot,
  readRecipeActionSnapshot,
  readStoredRow,
} from './recipeActionSnapshot'

/**
 * Reverts what a refused action changed, except for rows that have changed since. The sync engine also reverts
 * refused changes, but only once the upload queue is empty.
 */
export async function restoreRefusedRecipeAction(
  tx: LibraryTransaction,
  opId: string,
): Promise<void> {
  const snapshot = await readRecipeActionSnapshot(tx, opId)
  if (!snapshot) return
  await runWriteIn(tx, revertAction, [snapshot])
  await clearRecipeActionSnapshot(tx, opId)
}

/**
 * Uses a bulk write, so that the rows aren't uploaded. The server refused the action and has
 * nothing to revert.
 */
function revertAction(ctx: WriteContext, { rows }: RecipeActionSnapshot): Promise<void> {
  return ctx.bulk(async () => {
    for (const { ref, before, after } of rows) {
      const table = tableByName(ref.table)
      if (!table || !isSameRow(table, await readStoredRow(ctx.tx, ref), after)) continue
      if (before) await ctx.upsert(table, before)
      else await ctx.remove(table, ref.id)
    }
  })
}

function isSameRow(table: Table, one: SqlRow | null, other: SqlRow | null): boolean {
  return recipeValuesEqual(one && decodeRow(table, one), other && decodeRow(table, other))
}
