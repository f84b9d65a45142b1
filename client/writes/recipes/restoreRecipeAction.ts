import { recipeValuesEqual } from '@fendles/core/recipes/recipeValuesEqual'
import type { Table } from '@fendles/core/schema/defineTable'
import type { LibraryTransaction, SqlRow } from '../../database/port'
import { decodeRow } from '../../reads/decodeRow'
import { tableByName } from '../../schema/tables'
import { runWriteIn, type WriteContext } from '../runWrite'
import {
  type RecipeActionSnapshot,
  readRecipeActionSnapshot,
  readStoredRow,
  writeRecipeActionSnapshot,
} from './recipeActionSnapshot'

/**
 * Puts back what a refused action had changed, where nothing has changed it since. The server's
 * copies of all its rows follow, but perhaps only much later.
 */
export async function restoreRefusedRecipeAction(
  tx: LibraryTransaction,
  opId: string,
): Promise<void> {
  const snapshot = await readRecipeActionSnapshot(tx, opId)
  if (!snapshot) return
  const unresolved = await runWriteIn(tx, putBack, [snapshot])
  await writeRecipeActionSnapshot(tx, opId, { ...snapshot, unresolved })
}

/** In bulk, because the server has nothing to hear of it. Gives the tasks that were changed since. */
function putBack(ctx: WriteContext, { rows }: RecipeActionSnapshot): Promise<string[]> {
  return ctx.bulk(async () => {
    const unresolved: string[] = []
    for (const { ref, before, after } of rows) {
      const table = tableByName(ref.table)
      if (!table) continue
      if (!isSameRow(table, await readStoredRow(ctx.tx, ref), after)) {
        if (after?.kind === 'task') unresolved.push(`entity:${ref.id}`)
      } else if (before) await ctx.upsert(table, before)
      else await ctx.remove(table, ref.id)
    }
    return unresolved
  })
}

function isSameRow(table: Table, one: SqlRow | null, other: SqlRow | null): boolean {
  return recipeValuesEqual(one && decodeRow(table, one), other && decodeRow(table, other))
}
