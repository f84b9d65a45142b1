import type { Sql } from '@fendles/core/schema/sql'
import sqlite from 'node-sqlite3-wasm'
import type { LibraryTransaction, SqlParams } from './port'

/** An SQLite as old as that of phones. Tables that tests create are also created here, and stay empty. */
const phone = new sqlite.Database()
phone.function('powersync_in_sync_operation', () => 0)
phone.function('powersync_clear', (_flags) => 0)
const checkedSql = new Set<Sql>()

/** Fails for SQL that only the newer SQLite of browsers and Node understands. */
export function withPhoneSqliteCheck<Statements extends LibraryTransaction>(
  db: Statements,
): Statements {
  const tried =
    <Result>(run: (sql: Sql, params?: SqlParams) => Promise<Result>) =>
    async (sql: Sql, params?: SqlParams) => {
      tryOnPhone(sql)
      return run(sql, params)
    }
  return { ...db, execute: tried(db.execute), getAll: tried(db.getAll), get: tried(db.get) }
}

function tryOnPhone(sql: Sql): void {
  if (checkedSql.has(sql)) return
  checkedSql.add(sql)
  try {
    if (/^\s*CREATE\b/.test(sql)) phone.exec(sql)
    else phone.prepare(sql).finalize()
  } catch (error) {
    // Tests create tables and columns repeatedly, and the sync engine has tables of its own.
    if (/no such table|already exists|duplicate column/.test(String(error))) return
    throw new Error(`SQLite on phones rejects this statement: ${error}\n${sql}`)
  }
}
