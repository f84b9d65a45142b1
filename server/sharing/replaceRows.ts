import type { Table } from '@fendles/core/schema/defineTable'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { storedValues } from '@fendles/core/schema/storedValues'
import type { AccountRows } from '../storage/accountRows'
import { IS_ONE_OF_SQL } from '../storage/accountRows'

/**
 * Replaces an account's rows whose `column` has one of these values with the wanted rows. All wanted rows must have
 * the same columns. Writes only rows that differ, because each one is sent to devices. Returns whether anything has
 * changed.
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
  const before = new Map<unknown, Record<string, unknown>>(found.map((row) => [row.id, row]))
  const changed = wanted.filter((row) => {
    const existing = before.get(row.id)
    before.delete(row.id)
    return !existing || !hasValues(existing, storedValues(table, row))
  })
  rows.saveAll(table, changed)
  if (before.size > 0) rows.removeAll(table, [...before.keys()].map(String))
  return changed.length > 0 || before.size > 0
}

function hasValues(row: Record<string, unknown>, values: Map<string, unknown>): boolean {
  for (const [column, value] of values) if (row[column] !== value) return false
  return true
}
