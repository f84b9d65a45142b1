import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type StatementSync } from 'node:sqlite'
import { Sql } from '@fendles/core/schema/sql'

/** Only accepts SQL from our own code. */
export type Database = Omit<DatabaseSync, 'exec' | 'prepare'> & {
  exec(sql: Sql): void
  prepare(sql: Sql): StatementSync
}

/** Opens the server's only database. Files and pictures are stored next to it. */
export function openDatabase(dataFolder: string): Database {
  // Other users of this machine must not read the data.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  const db: Database = new DatabaseSync(join(dataFolder, 'server.db'))
  // With the default size, writing a long note takes twice as long. Has no effect on an existing file.
  db.exec(Sql`PRAGMA page_size = 16384`)
  // FULL, because phones delete operations from their queue once they are answered. So the changes must survive a power
  // failure.
  db.exec(Sql`PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON`)
  // Without this, deleted data would remain readable in the file.
  db.exec(Sql`PRAGMA secure_delete = ON`)
  // The cache holds 64 MB. SQLite writes the pages of a change twice if the change doesn't fit.
  db.exec(Sql`PRAGMA cache_size = -64000`)
  // Keeps the rollback data of nested transactions in memory instead of writing it to a file.
  db.exec(Sql`PRAGMA temp_store = MEMORY`)
  return db
}

export class DataInUseError extends Error {
  override name = 'DataInUseError'
}

const SQLITE_BUSY = 5

/**
 * Throws if another server uses the folder. Two servers would disturb each other, because each ends all unfinished work
 * when it starts. Without `close`, the lock ends with the process, even after a crash.
 */
export function lockDataFolder(dataFolder: string): { close(): void } {
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  const lock = new DatabaseSync(join(dataFolder, 'server.db.lock'))
  try {
    lock.exec('PRAGMA journal_mode = MEMORY; BEGIN EXCLUSIVE')
    return lock
  } catch (cause) {
    lock.close()
    const isLocked = cause instanceof Error && 'errcode' in cause && cause.errcode === SQLITE_BUSY
    throw isLocked ? new DataInUseError('Another server uses the data.', { cause }) : cause
  }
}

/**
 * Runs work whose transactions don't wait for the disk. A power failure may undo them, so this is only for work that
 * the server then detects as missing and repeats.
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

/** Runs `step` at the end of every transaction, as a part of it. */
export function beforeCommit(db: Database, step: () => void): void {
  lastSteps.set(db, step)
}

/** Inside another transaction, the work can fail and be rolled back separately. */
export function transaction<Result>(db: Database, work: () => Result): Result {
  const nested = db.isTransaction
  db.exec(nested ? Sql`SAVEPOINT part` : Sql`BEGIN IMMEDIATE`)
  try {
    const result = work()
    if (!nested) lastSteps.get(db)?.()
    db.exec(nested ? Sql`RELEASE part` : Sql`COMMIT`)
    return result
  } catch (error) {
    // If the disk is full, SQLite has already ended the transaction.
    if (db.isTransaction) db.exec(nested ? Sql`ROLLBACK TO part; RELEASE part` : Sql`ROLLBACK`)
    throw error
  }
}
