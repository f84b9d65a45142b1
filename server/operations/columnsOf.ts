import type { ColumnSpec } from '@fendles/client/schema/column'
import type { Table } from '@fendles/client/schema/defineTable'
import type { RowChanges } from '@fendles/client/schema/rowTypes'
import { sixDigitTime } from '@fendles/core/dates/rowTime'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { Refusal } from './outcome'

/** The fields of a payload as the columns of that name. Those without a column are left out. */
export function columnsOf<T extends Table>(
  table: T,
  fields: Record<string, unknown>,
): RowChanges<T> {
  const columns: Record<string, unknown> = {}
  for (const [field, value] of Object.entries(fields)) {
    const column = field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
    const spec = table.columns[column]?.spec
    if (!spec || value === undefined) continue
    if (!fits(spec, value)) {
      throw new Refusal(
        NOT_VALID_CODE,
        `This change has a value for “${field}” that can’t be saved.`,
      )
    }
    columns[column] =
      spec.kind === 'time' && typeof value === 'string' ? sixDigitTime(value) : value
  }
  // What the columns hold was checked one by one.
  return columns as RowChanges<T>
}

function fits({ kind, notNull }: ColumnSpec, value: unknown): boolean {
  if (value === null) return !notNull
  if (kind === 'json') return true
  if (kind === 'boolean') return typeof value === 'boolean'
  if (kind === 'integer' || kind === 'real') return Number.isFinite(value)
  return typeof value === 'string'
}
