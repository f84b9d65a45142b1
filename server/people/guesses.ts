import type { DatabaseSync } from 'node:sqlite'

const FREE_TRIES = 4
const LONGEST_WAIT_MS = 15 * 60_000
const FORGOTTEN_AFTER_MS = 24 * 3600_000

export type Guesses = ReturnType<typeof createGuesses>

/** Makes each wrong guess at one person's secrets cost twice the wait of the one before. */
export function createGuesses(db: DatabaseSync) {
  db.exec(`CREATE TABLE IF NOT EXISTS wrong_guesses (
    about TEXT PRIMARY KEY, count INTEGER NOT NULL, next_at INTEGER NOT NULL
  ) STRICT`)
  const find = db.prepare('SELECT count, next_at AS nextAt FROM wrong_guesses WHERE about = ?')
  const save = db.prepare('INSERT OR REPLACE INTO wrong_guesses VALUES (?, ?, ?)')
  const clear = db.prepare('DELETE FROM wrong_guesses WHERE about = ?')
  const sweep = db.prepare('DELETE FROM wrong_guesses WHERE next_at < ?')

  return {
    /**
     * Takes one guess, or gives the seconds to wait for it. It counts as wrong until `right` is
     * called: guesses that are sent all at once would otherwise count only after they were made.
     */
    take(about: string): number {
      const now = Date.now()
      sweep.run(now - FORGOTTEN_AFTER_MS)
      const { count, nextAt } = (find.get(about) ?? { count: 0, nextAt: 0 }) as {
        count: number
        nextAt: number
      }
      if (nextAt > now) return Math.ceil((nextAt - now) / 1000)
      const doublings = count + 1 - FREE_TRIES
      const wait = doublings < 0 ? 0 : Math.min(1000 * 2 ** doublings, LONGEST_WAIT_MS)
      save.run(about, count + 1, now + wait)
      return 0
    },
    right(about: string): void {
      clear.run(about)
    },
  }
}
