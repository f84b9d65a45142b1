import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'

/** Everything the server remembers, but for uploaded files, is in this one file. */
export function openDatabase(dataFolder: string): DatabaseSync {
  // Other users of this machine have no business here.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 })
  const db = new DatabaseSync(join(dataFolder, 'server.db'))
  // FULL, because an answered operation leaves the phone's queue and must survive a power cut here.
  db.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON')
  // What a person deletes would otherwise stay readable in the file.
  db.exec('PRAGMA secure_delete = ON')
  // Pages that a large change has no room for are written before its end, and then once more.
  db.exec('PRAGMA cache_size = -64000')
  // Each part of a transaction would otherwise write a file with what it may have to undo.
  db.exec('PRAGMA temp_store = MEMORY')
  return db
}

/**
 * Lets transactions end without waiting for the disk. A power cut may undo them, so this is for work
 * that the server then finds undone and does again.
 */
export function withoutWaitingForDisk<Result>(db: DatabaseSync, work: () => Result): Result {
  db.exec('PRAGMA synchronous = NORMAL')
  try {
    return work()
  } finally {
    db.exec('PRAGMA synchronous = FULL')
  }
}

const lastSteps = new WeakMap<DatabaseSync, () => void>()

/** What every transaction does at its end, so that it lands with the change that asks for it. */
export function beforeCommit(db: DatabaseSync, step: () => void): void {
  lastSteps.set(db, step)
}

/** Runs work as one transaction; inside another one it becomes a part that can fail by itself. */
export function transaction<Result>(db: DatabaseSync, work: () => Result): Result {
  const nested = db.isTransaction
  db.exec(nested ? 'SAVEPOINT part' : 'BEGIN IMMEDIATE')
  try {
    const result = work()
    if (!nested) lastSteps.get(db)?.()
    db.exec(nested ? 'RELEASE part' : 'COMMIT')
    return result
  } catch (error) {
    // A full disk ends the transaction by itself.
    if (db.isTransaction) db.exec(nested ? 'ROLLBACK TO part; RELEASE part' : 'ROLLBACK')
    throw error
  }
}
