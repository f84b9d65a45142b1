import type { SqlParams, SqlRow } from '../database/port'
import type { Table } from '../schema/defineTable'
import type { DecodedRow, StoredRow } from '../schema/rowTypes'
import type { SqlValue } from '../schema/storedValues'
import { tableByName } from '../schema/tables'

/** A statement with its parameters, to be read once or live. */
export type Read = { sql: string; params: SqlParams }

export function makeRead(sql: string, params: SqlParams = []): Read {
  return { sql, params }
}

export function placeholders(count: number): string {
  return Array.from({ length: count }, () => '?').join(', ')
}

/** Columns that the table doesn't have, such as computed ones, keep their values. */
export function decodeRow<T extends Table>(table: T, row: StoredRow<T>): DecodedRow<T>
export function decodeRow(table: Table | string, row: SqlRow): Record<string, unknown>
export function decodeRow(table: Table | string, row: SqlRow): Record<string, unknown> {
  const columns = (typeof table === 'string' ? tableByName(table) : table)?.columns
  const decoded: Record<string, unknown> = {}
  for (const [column, value] of Object.entries(row)) {
    const kind = columns?.[column]?.spec.kind
    if (kind === 'json') decoded[camelCase(column)] = parseJsonColumn(value)
    else if (kind === 'boolean') decoded[camelCase(column)] = Number(value) === 1
    else decoded[camelCase(column)] = value
  }
  return decoded
}

/** Null for text that is blank or no JSON. */
export function parseJsonColumn(value: SqlValue | undefined): unknown {
  if (typeof value !== 'string') return value ?? null
  try {
    return JSON.parse(value)
  } catch {
    return null
  }
}

// A long list decodes the same few names again and again.
const camelCaseNames = new Map<string, string>()

function camelCase(column: string): string {
  const known = camelCaseNames.get(column)
  if (known !== undefined) return known
  const name = column.replace(/_([a-z0-9])/g, (_, letter: string) => letter.toUpperCase())
  camelCaseNames.set(column, name)
  return name
}
