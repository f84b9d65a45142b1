import type { ColumnKind, ColumnSpec } from '@fendles/core/schema/column'
import type { Table } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { hasTable } from '../../database/hasTable'
import type { LibraryReader, LibraryTransaction, SqlRow } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { markRowsForServerCopy } from '../../writes/serverCopies'
import type { StoredLibrary } from './storedLibrary'

// Copies rows from older library files, which may lack tables and columns or have additional ones.

const ROWS_PER_STATEMENT = 50

/** Values for required columns that the older file doesn't have and that have no default. */
const EMPTY: Record<ColumnKind, SqlValue> = {
  text: '',
  time: '',
  json: 'null',
  integer: 0,
  real: 0,
  boolean: 0,
  blob: new Uint8Array(),
}

/** In the order they were written. */
export async function olderRows(older: StoredLibrary, table: string): Promise<SqlRow[]> {
  const rows: SqlRow[] = []
  await older.forEachPart(table, (part) => void rows.push(...part))
  return rows
}

export async function olderRowsBy(
  older: LibraryReader,
  { table, column, values }: { table: Table; column: string; values: Iterable<string> },
): Promise<SqlRow[]> {
  const wanted = [...values]
  if (wanted.length === 0 || !(await hasTable(older, table.name))) return []
  return older.getAll(
    Sql`SELECT * FROM ${quoteIdent(table.name)} WHERE ${quoteIdent(column)} IN ${JSON_LIST_SQL}`,
    [JSON.stringify(wanted)],
  )
}

/** Inserts rows that the library shows until the server's copies replace them. */
export async function showOlderRows(
  tx: LibraryTransaction,
  table: Table,
  rows: readonly SqlRow[],
): Promise<void> {
  await insertOlderRows(tx, table, rows)
  const references = rows.map(({ id }) => ({ table: table.name, id: String(id) }))
  await markRowsForServerCopy(tx, references)
}

/** Skips rows that the library already has. */
export async function insertOlderRows(
  tx: LibraryTransaction,
  table: Table,
  rows: readonly SqlRow[],
): Promise<void> {
  const [first] = rows
  if (!first) return
  const columns = Object.entries(table.columns).filter(
    ([name, { spec }]) => name in first || (spec.notNull && spec.default === undefined),
  )
  const names = joinSql(columns.map(([name]) => quoteIdent(name)))
  const placeholders = Sql`(${joinSql(columns.map(() => Sql`?`))})`
  for (const batch of batchesOf(rows, ROWS_PER_STATEMENT)) {
    await tx.execute(
      Sql`INSERT OR IGNORE INTO ${quoteIdent(table.name)} (${names})
      VALUES ${joinSql(batch.map(() => placeholders))}`,
      batch.flatMap((row) =>
        columns.map(([name, { spec }]) => row[name] ?? (spec.notNull ? defaultOf(spec) : null)),
      ),
    )
  }
}

function defaultOf({ kind, default: preset }: ColumnSpec): SqlValue {
  if (preset === undefined || typeof preset === 'object') return EMPTY[kind]
  return typeof preset === 'boolean' ? Number(preset) : preset
}
