import type { Table } from '@fendles/core/schema/defineTable'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { storedValues } from '@fendles/core/schema/storedValues'
import type { AccountRows } from '../storage/accountRows'
import { IS_ONE_OF_SQL } from '../storage/accountRows'

/**
 * Saves the wanted rows, and deletes the account's other rows that have one of `values` in `column`. All wanted rows
 * must have the same columns. Skips unchanged rows, because devices receive every written row. Returns whether anything
 * has changed.
 */
export function replaceRows<T extends Table>(
  rows: AccountRows,
  table: T,
  { column, values }: { column: keyof T['columns'] & string; values: readonly string[] },
  wanted: readonly NewRow<T>[],
): boolean {
  const found = rows.where(
    table,
    Sql`${quoteIdent(column)} ${IS_ONE_OF_SQL}`,
    JSON.stringify(values),
  )
  const remaining = new Map<unknown, Record<string, unknown>>(found.map((row) => [row.id, row]))
  const changed = wanted.filter((row) => {
    const existing = remaining.get(row.id)
    remaining.delete(row.id)
    return !existing || !hasValues(existing, storedValues(table, row))
  })
  rows.saveAll(table, changed)
  if (remaining.size > 0) rows.removeAll(table, [...remaining.keys()].map(String))
  return changed.length > 0 || remaining.size > 0
}

function hasValues(row: Record<string, unknown>, values: Map<string, unknown>): boolean {
  for (const [column, value] of values) if (row[column] !== value) return false
  return true
}
