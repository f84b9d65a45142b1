/*
 * Stands in for the storage of an older library during tests, with a SQLite file in an ordinary
 * folder. One function writes that file and the other reads and removes it, so both must be given
 * the same folder.
 */
import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'
import type { Sql } from '@fendles/core/schema/sql'
import type { SqlParams, SqlRow } from '../../database/port'
import { OLDER_LIBRARY_NAME, type OlderLibrary } from './olderLibrary'

export function testOlderLibrary(folder: string): OlderLibrary {
  const pathOf = (path: string) => join(folder, path)
  return {
    async open() {
      const path = pathOf(OLDER_LIBRARY_NAME)
      // Checked first, because opening a missing file as read-only throws.
      if (!existsSync(path)) return null
      const file = new DatabaseSync(path, { readOnly: true })
      const all = (sql: Sql, params: SqlParams = []) => file.prepare(sql).all(...params)
      return {
        getAll: async <Row>(sql: Sql, params?: SqlParams) => all(sql, params) as Row[],
        get: async <Row>(sql: Sql, params?: SqlParams) => (all(sql, params)[0] ?? null) as Row,
        close: () => file.close(),
      }
    },
    addressOf: (path) => (existsSync(pathOf(path)) ? pathToFileURL(pathOf(path)).href : null),
    async remove(paths) {
      // The database goes last, and `force` skips files that are already gone.
      for (const path of [...paths, OLDER_LIBRARY_NAME]) await rm(pathOf(path), { force: true })
    },
  }
}

/** Each table gets the columns of its first row. */
export function writeOlderLibrary(folder: string, tables: Record<string, SqlRow[]>): void {
  const file = new DatabaseSync(join(folder, OLDER_LIBRARY_NAME))
  for (const [table, rows] of Object.entries(tables)) {
    // SQLite refuses a table without columns, so each table needs a row.
    const columns = Object.keys(rows[0] ?? {})
    file.exec(`CREATE TABLE ${table} (${columns.join(', ')})`)
    const insert = file.prepare(
      `INSERT INTO ${table} VALUES (${columns.map(() => '?').join(', ')})`,
    )
    // With columns `a` and `b`, a later row `{ b: 2, c: 3 }` is stored as null and 2.
    for (const row of rows) insert.run(...columns.map((column) => row[column] ?? null))
  }
  file.close()
}
