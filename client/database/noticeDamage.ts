import { Sql } from '@fendles/core/schema/sql'
import type { LibraryDatabase } from './port'

/** SQLite's errors come from three bindings that have nothing in common but their words. */
const DAMAGE =
  /not a database|disk image is malformed|malformed database schema|database corruption|SQLITE_(CORRUPT|NOTADB)/i

export function isDamage(message: string): boolean {
  return DAMAGE.test(message)
}

/** Tells of a file that is damaged in a place which is read only long after it opened. */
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

  // The engine reads and writes the file by itself too.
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

/** Null for a sound file: a search index that is out of step with its notes fails in the same words. */
async function firstProblemIn(db: LibraryDatabase): Promise<string | null> {
  try {
    const found = await db.get<{ quick_check: string }>(Sql`PRAGMA quick_check(1)`)
    return found === null || found.quick_check === 'ok' ? null : found.quick_check
  } catch (error) {
    return error instanceof Error && isDamage(error.message) ? error.message : null
  }
}
