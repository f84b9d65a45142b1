import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { SqlValue } from '@fendles/core/schema/storedValues'
import type { LibraryReader, SqlRow } from '../../database/port'

export const OLDER_LIBRARY_NAME = 'fendles.db'

/** A phone's library from a build before the first release. */
export type OlderLibrary = {
  /** Opens the database file read-only. Null if there is none. */
  open(): Promise<OlderFile | null>
  /** The address of a picture, recording or document. Null if it no longer exists. */
  addressOf(path: string): string | null
  /** Removes the database file, and the files at these paths. */
  remove(paths: readonly string[]): Promise<void>
}

export type OlderFile = LibraryReader & { close(): void }

const ROWS_PER_PAGE = 100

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
 * Visits the rows in the order they were written, with their rowid as `__rowid`. Files of different ages have
 * different tables and columns. A missing table counts as empty.
 */
export async function forEachPage(
  file: OlderFile,
  { table, where = Sql`true` }: { table: string; where?: Sql },
  visit: (rows: SqlRow[]) => Promise<void> | void,
): Promise<void> {
  const sql = Sql`SELECT name FROM pragma_table_info(?)`
  const columns = await file.getAll<{ name: string }>(sql, [table])
  if (columns.length === 0) return
  // `base64` can contain whole files, so read only its length.
  const names = columns.map(({ name }) =>
    name === 'base64' ? Sql`length(base64) AS base64` : quoteIdent(name),
  )
  let last: SqlValue = 0
  for (;;) {
    const rows: SqlRow[] = await file.getAll(
      Sql`SELECT ${joinSql(names)}, rowid AS __rowid FROM ${quoteIdent(table)}
      WHERE rowid > ? AND ${where} ORDER BY rowid LIMIT ${ROWS_PER_PAGE}`,
      [last],
    )
    if (rows.length > 0) await visit(rows)
    if (rows.length < ROWS_PER_PAGE) return
    last = rows.at(-1)?.__rowid ?? 0
  }
}

/** Returns valid JSON for any value, because SQLite's JSON functions fail on invalid JSON. */
export function jsonText(value: SqlValue | undefined): string {
  if (typeof value !== 'string') return JSON.stringify(value ?? null)
  try {
    JSON.parse(value)
    return value
  } catch {
    return JSON.stringify(value)
  }
}
