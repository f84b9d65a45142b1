import { newId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { seenRows } from '@fendles/core/shopping/seenRows'
import type { PlanContext } from '@fendles/core/shopping/shoppingList'
import { SHOPPING_TABLES } from '@fendles/core/shopping/shoppingTables'
import type { ListChange } from '@fendles/core/shopping/undoRemoval'
import type { ShoppingWrite } from '@fendles/core/wire/payloads/shoppingChange'
import { readOnce } from '../../reads/makeRead'
import { shoppingListOf, shoppingListRead } from '../../reads/shoppingList'
import type { WriteContext } from '../runWrite'

export type ShoppingPlan = (context: PlanContext) => ShoppingWrite[]

/**
 * Applies a plan from `core/shopping/` to the shopping list:
 *
 *     client.write(changeShoppingList, (context) => planTickLine({ lineId, isTicked }, context))
 *
 * The plan receives the current list. If it returns no writes, nothing is changed. To restore rows that a plan removed,
 * pass the result to `planUndoRemoval`.
 */
export async function changeShoppingList(
  ctx: WriteContext,
  plan: ShoppingPlan,
): Promise<ListChange> {
  const list = shoppingListOf(await readOnce(ctx.tx, shoppingListRead()))
  const writes = plan({ list, newId, now: ctx.now })
  if (writes.length === 0) return { before: list, writes }
  for (const write of writes) await applyWrite(ctx, write)
  await ctx.queue({
    entity: 'shopping_change',
    entityId: newId(),
    op: 'upsert',
    payload: { writes, seen: seenRows(list, writes) },
  })
  return { before: list, writes }
}

async function applyWrite(ctx: WriteContext, write: ShoppingWrite): Promise<void> {
  const table = SHOPPING_TABLES[write.table]
  const { id } = write
  if (write.op === 'delete') {
    await ctx.remove(table, id)
    return
  }
  const changed = { updated_at: ctx.now, client_updated_at: ctx.now }
  const row = { ...columnsOf(table, write.fields), ...changed }
  if ((await ctx.update(table, id, row)) > 0) return
  // The table's defaults fill in missing fields.
  await ctx.insert(table, { ...row, id, user_id: ctx.userId, created_at: ctx.now })
}
