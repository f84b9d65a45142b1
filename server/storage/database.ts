import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type StatementSync } from 'node:sqlite'
import { Sql } from '@fendles/core/schema/sql'

/** Runs only SQL that our own code wrote. */
export type Database = Omit<DatabaseSync, 'exec' | 'prepare'> & {
  exec(sql: Sql): void
  prepare(sql: Sql): StatementSync
}

/** Everything the server remembers, but for uploaded files, is in this one file. */
export function openDatabase(dataFolder: string): Database {
  // Other users of this machine have no business here.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  const db: Database = new DatabaseSync(join(dataFolder, 'server.db'))
  // FULL, because an answered operation leaves the phone's queue and must survive a power cut here.
  db.exec(Sql`PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON`)
  // What a person deletes would otherwise stay readable in the file.
  db.exec(Sql`PRAGMA secure_delete = ON`)
  // Pages that a large change has no room for are written before its end, and then once more.
  db.exec(Sql`PRAGMA cache_size = -64000`)
  // Each part of a transaction would otherwise write a file with what it may have to undo.
  db.exec(Sql`PRAGMA temp_store = MEMORY`)
  return db
}

/**
 * Lets transactions end without waiting for the disk. A power cut may undo them, so this is for work
 * that the server then finds undone and does again.
 */
export function withoutWaitingForDisk<Result>(db: Database, work: () => Result): Result {
  db.exec(Sql`PRAGMA synchronous = NORMAL`)
  try {
    return work()
  } finally {
    db.exec(Sql`PRAGMA synchronous = FULL`)
  }
}

const lastSteps = new WeakMap<Database, () => void>()

/** What every transaction does at its end, so that it lands with the change that asks for it. */
export function beforeCommit(db: Database, step: () => void): void {
  lastSteps.set(db, step)
}

/** Runs work as one transaction; inside another one it becomes a part that can fail by itself. */
export function transaction<Result>(db: Database, work: () => Result): Result {
  const nested = db.isTransaction
  db.exec(nested ? Sql`SAVEPOINT part` : Sql`BEGIN IMMEDIATE`)
  try {
    const result = work()
    if (!nested) lastSteps.get(db)?.()
    db.exec(nested ? Sql`RELEASE part` : Sql`COMMIT`)
    return result
  } catch (error) {
    // A full disk ends the transaction by itself.
    if (db.isTransaction) db.exec(nested ? Sql`ROLLBACK TO part; RELEASE part` : Sql`ROLLBACK`)
    throw error
  }
}
