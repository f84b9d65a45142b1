import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { Table } from '@fendles/core/schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import type { ShoppingWrite } from '@fendles/core/wire/payloads/shoppingChange'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

const TABLES: Record<ShoppingWrite['table'], Table> = {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
}

export function applyShoppingChange(
  context: OperationContext,
  op: OpOf<'shopping_change'>,
): Outcome {
  for (const write of op.payload.writes) applyWrite(context, write)
  return APPLIED
}

/**
 * A row that isn't there yet takes the table's defaults for all that the write leaves out. Of two
 * values the one that arrives last counts, field by field, so that one person can rename what another
 * one ticks. A line that was deleted takes changes, but stays off the list.
 */
function applyWrite({ rows, now, madeAt }: OperationContext, write: ShoppingWrite): void {
  const table = TABLES[write.table]
  const { id } = write
  const changed = { client_updated_at: madeAt, updated_at: now }
  if (write.op === 'delete') {
    rows.update(table, id, { deleted_at: madeAt, ...changed })
    return
  }
  const fields = { ...columnsOf(table, write.fields), id, ...changed }
  if (rows.update(table, id, fields)) return
  const row = { ...fields, user_id: rows.account, created_at: madeAt }
  const isWhole = Object.entries(table.columns).every(
    ([column, { spec }]) => !spec.notNull || spec.default !== undefined || column in row,
  )
  if (!isWhole) throw new Refusal(NOT_VALID_CODE, 'This is no longer on your shopping list.')
  rows.insert(table, row)
}
