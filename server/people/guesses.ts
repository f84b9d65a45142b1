import { Sql } from '@fendles/core/schema/sql'
import type { Database } from '../storage/database'

const FREE_TRIES = 4
const MAX_WAIT_MS = 15 * 60_000
const FORGOTTEN_AFTER_MS = 24 * 3600_000

export type Guess = {
  /** "new code" is a request for a sign-in code. These requests are limited in the same way as guesses. */
  what: 'password' | 'new code' | 'pairing code'
  /** Empty for a code that isn't tied to a person. */
  email: string
  /** A device or network. Each has its own count, so that a stranger's wrong guesses don't lock out the real person. */
  guesser: string
}

export type Guesses = ReturnType<typeof createGuesses>

/** Slows down guessing: after a few free tries, each wrong guess doubles the wait. */
export function createGuesses(db: Database) {
  db.exec(Sql`
    CREATE TABLE IF NOT EXISTS guesses (
      what TEXT NOT NULL, email TEXT NOT NULL, guesser TEXT NOT NULL,
      count INTEGER NOT NULL, next_at INTEGER NOT NULL, PRIMARY KEY (email, what, guesser)
    ) STRICT, WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS guesses_next_at ON guesses (next_at)`)
  const one = Sql`email = ? AND what = ? AND guesser = ?`
  const find = db.prepare(Sql`SELECT count, next_at AS nextAt FROM guesses WHERE ${one}`)
  const save = db.prepare(Sql`INSERT OR REPLACE INTO guesses (email, what, guesser, count, next_at)
    VALUES (?, ?, ?, ?, ?)`)
  const clear = db.prepare(Sql`DELETE FROM guesses WHERE ${one} AND (email <> '' OR count = 1)`)
  const clearAll = db.prepare(Sql`DELETE FROM guesses WHERE email = ? AND what = ?`)
  const takeBack = db.prepare(Sql`UPDATE guesses SET count = count - 1 WHERE ${one}`)
  const sweep = db.prepare(Sql`DELETE FROM guesses WHERE next_at < ?`)

  return {
    /**
     * Returns 0 if the guess may be made now, otherwise the number of seconds to wait. The guess counts as wrong until
     * `right` is called, so that sending many at the same time doesn't help.
     */
    take({ email, what, guesser }: Guess): number {
      const now = Date.now()
      sweep.run(now - FORGOTTEN_AFTER_MS)
      const { count, nextAt } = (find.get(email, what, guesser) ?? { count: 0, nextAt: 0 }) as {
        count: number
        nextAt: number
      }
      const wait = waitAfter(count + 1)
      // If the server's clock was set back, `nextAt` can be hours away, so the wait is capped.
      const left = Math.min(nextAt - now, wait)
      if (left > 0) return Math.ceil(left / 1000)
      save.run(email, what, guesser, count + 1, now + wait)
      return 0
    },
    /**
     * Call this after a correct guess. It resets the count of wrong guesses. For codes that aren't tied to a person, it
     * only takes back this guess. Otherwise a guesser could reset the count with a code of their own.
     */
    right({ email, what, guesser }: Guess): void {
      clear.run(email, what, guesser)
      takeBack.run(email, what, guesser)
    },
    /** Call this when the person has proven that the address is theirs, however many codes others have requested. */
    forgetNewCodes(email: string): void {
      clearAll.run(email, 'new code' satisfies Guess['what'])
    },
  }
}

function waitAfter(tries: number): number {
  const doublings = tries - FREE_TRIES
  return doublings < 0 ? 0 : Math.min(1000 * 2 ** doublings, MAX_WAIT_MS)
}
