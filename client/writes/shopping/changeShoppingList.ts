import { newId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { seenRows } from '@fendles/core/shopping/seenRows'
import type { PlanContext, ShoppingList } from '@fendles/core/shopping/shoppingList'
import { SHOPPING_TABLES } from '@fendles/core/shopping/shoppingTables'
import type { ListChange } from '@fendles/core/shopping/undoRemoval'
import type { ShoppingChange, ShoppingWrite } from '@fendles/core/wire/payloads/shoppingChange'
import { readOnce } from '../../reads/makeRead'
import { shoppingListOf, shoppingListRead } from '../../reads/recipes/shoppingList'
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
  const { before, writes, seen } = await applyShoppingPlan(ctx, plan)
  await queueShoppingChange(ctx, { writes, seen })
  return { before, writes }
}

/** Changes only the list on this device. The caller sends the change to the server. */
export async function applyShoppingPlan(
  ctx: WriteContext,
  plan: ShoppingPlan,
): Promise<ShoppingChange & { before: ShoppingList }> {
  const before = shoppingListOf(await readOnce(ctx.tx, shoppingListRead()))
  const writes = plan({ list: before, newId, now: ctx.now })
  for (const write of writes) await applyWrite(ctx, write)
  return { before, writes, seen: seenRows(before, writes) }
}

export async function queueShoppingChange(
  ctx: WriteContext,
  payload: ShoppingChange,
): Promise<void> {
  if (payload.writes.length === 0) return
  await ctx.queue({ entity: 'shopping_change', entityId: newId(), op: 'upsert', payload })
}

async function applyWrite(ctx: WriteContext, write: ShoppingWrite): Promise<void> {
  const table = SHOPPING_TABLES[write.table]
  const { id } = write
  const changed = { updated_at: ctx.now, client_updated_at: ctx.now }
  if (write.op === 'delete') {
    await ctx.update(table, id, { deleted_at: ctx.now, ...changed })
    return
  }
  const row = { ...columnsOf(table, write.fields), ...changed, deleted_at: null }
  if ((await ctx.update(table, id, row)) > 0) return
  // The table's defaults fill in missing fields.
  await ctx.insert(table, { ...row, id, user_id: ctx.userId, created_at: ctx.now })
}
