import type { LibraryReader, SqlParams, SqlRow } from '../database/port'
import type { Table } from '../schema/defineTable'
import type { DecodedRow, StoredRow } from '../schema/rowTypes'
import { tableByName } from '../schema/tables'

/** A statement with its parameters, to be read once or live. */
export type Read<Row = SqlRow> = {
  sql: string
  params: SqlParams
  /** Never set: it only carries the type of the rows to whoever runs the read. */
  row?: Row
}

export function makeRead<Row = SqlRow>(sql: string, params: SqlParams = []): Read<Row> {
  return { sql, params }
}

export function readOnce<Row>(db: LibraryReader, { sql, params }: Read<Row>): Promise<Row[]> {
  return db.getAll(sql, params)
}

/**
 * A list as one parameter, its JSON text. With a parameter for each id, a page of all notes would
 * need more of them than SQLite takes.
 */
export const JSON_LIST_SQL = '(SELECT value FROM json_each(?))'

export function decodeRow<T extends Table, Row extends SqlRow = StoredRow<T>>(
  table: T,
  row: Row,
): DecodedRow<T, Row>
export function decodeRow(table: string, row: SqlRow): Record<string, unknown>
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
export function parseJsonColumn(value: unknown): unknown {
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
