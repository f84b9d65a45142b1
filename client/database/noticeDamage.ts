import { Sql } from '@fendles/core/schema/sql'
import type { LibraryDatabase } from './port'

/** Matches the message, because our three SQLite bindings have no error codes in common. */
const DAMAGE =
  /not a database|disk image is malformed|malformed database schema|database corruption|SQLITE_(CORRUPT|NOTADB)/i

export function isDamage(message: string): boolean {
  return DAMAGE.test(message)
}

/** Reports damage that only shows up when a certain part of the file is read, long after it was opened. */
export function noticeDamage(
  db: LibraryDatabase,
  onDamaged: (message: string) => void,
): LibraryDatabase {
  let isChecked = false

  async function check(error: unknown): Promise<void> {
    if (isChecked || !(error instanceof Error) || !isDamage(error.message)) return
    isChecked = true
    const problem = await firstProblemIn(db)
    if (problem !== null) onDamaged(problem)
  }

  async function watch<Result>(work: Promise<Result>): Promise<Result> {
    try {
      return await work
    } catch (error) {
      void check(error)
      throw error
    }
  }

  // The sync engine doesn't use the functions below, so its errors are checked separately.
  db.powersync.registerListener({ statusChanged: ({ downloadError }) => void check(downloadError) })
  return {
    ...db,
    getAll: (sql, params) => watch(db.getAll(sql, params)),
    get: (sql, params) => watch(db.get(sql, params)),
    execute: (sql, params) => watch(db.execute(sql, params)),
    readTransaction: (work) => watch(db.readTransaction(work)),
    writeTransaction: (work) => watch(db.writeTransaction(work)),
  }
}

/** Checks the file, because an inconsistent search index causes the same error messages as a damaged file. */
async function firstProblemIn(db: LibraryDatabase): Promise<string | null> {
  try {
    const found = await db.get<{ quick_check: string }>(Sql`PRAGMA quick_check(1)`)
    return found === null || found.quick_check === 'ok' ? null : found.quick_check
  } catch (error) {
    return error instanceof Error && isDamage(error.message) ? error.message : null
  }
}
