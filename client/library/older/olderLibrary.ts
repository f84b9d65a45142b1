import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { LibraryReader, SqlRow } from '../../database/port'

/** The name of its file, which is the same on every phone. */
export const OLDER_LIBRARY_NAME = 'fendles.db'

/** The one file in which builds before the first release kept a phone's library. */
export type OlderLibrary = {
  /** Null where there is none. Nothing ever writes into it. */
  open(): Promise<OlderFile | null>
  /** Where a picture or sound that it names lies; null when that is gone. */
  addressOf(path: string): string | null
  /** Removes the file, with pictures and sounds that it names. */
  remove(paths: readonly string[]): Promise<void>
}

export type OlderFile = LibraryReader & { close(): void }

const ROWS_A_PAGE = 100

/** Gives null where there is no such file. */
export async function readOlderFile<Result>(
  older: OlderLibrary,
  read: (file: OlderFile) => Promise<Result>,
): Promise<Result | null> {
  const file = await older.open()
  if (!file) return null
  try {
    return await read(file)
  } finally {
    file.close()
  }
}

/**
 * Visits the rows in the order in which they were written, with their number as `__rowid`. Files of
 * different ages have different tables and columns: one without the table has no rows.
 */
export async function forEachPage(
  file: OlderFile,
  { table, where = Sql`true` }: { table: string; where?: Sql },
  visit: (rows: SqlRow[]) => Promise<void> | void,
): Promise<void> {
  const sql = Sql`SELECT name FROM pragma_table_info(?)`
  const columns = await file.getAll<{ name: string }>(sql, [table])
  if (columns.length === 0) return
  // Whole files stand in this one. Their length says enough.
  const names = columns.map(({ name }) =>
    name === 'base64' ? Sql`length(base64) AS base64` : quoteIdent(name),
  )
  let last: SqlValue = 0
  for (;;) {
    const rows: SqlRow[] = await file.getAll(
      Sql`SELECT ${joinSql(names)}, rowid AS __rowid FROM ${quoteIdent(table)}
      WHERE rowid > ? AND ${where} ORDER BY rowid LIMIT ${ROWS_A_PAGE}`,
      [last],
    )
    if (rows.length > 0) await visit(rows)
    if (rows.length < ROWS_A_PAGE) return
    last = rows.at(-1)?.__rowid ?? 0
  }
}

/** JSON text, whatever the file holds: SQLite fails over text that is none. */
export function jsonText(value: SqlValue | undefined): string {
  if (typeof value !== 'string') return JSON.stringify(value ?? null)
  try {
    JSON.parse(value)
    return value
  } catch {
    return JSON.stringify(value)
  }
}
