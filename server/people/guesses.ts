import type { DatabaseSync } from 'node:sqlite'

const FREE_TRIES = 4
const LONGEST_WAIT_MS = 15 * 60_000

export type Guesses = ReturnType<typeof createGuesses>

/** Makes each wrong guess at one person's secrets cost twice the wait of the one before. */
export function createGuesses(db: DatabaseSync) {
  db.exec(`CREATE TABLE IF NOT EXISTS wrong_guesses (
    about TEXT PRIMARY KEY, count INTEGER NOT NULL, next_at INTEGER NOT NULL
  ) STRICT`)
  const find = db.prepare('SELECT count, next_at FROM wrong_guesses WHERE about = ?')
  const save = db.prepare('INSERT OR REPLACE INTO wrong_guesses VALUES (?, ?, ?)')
  const clear = db.prepare('DELETE FROM wrong_guesses WHERE about = ?')
  const read = (about: string) =>
    (find.get(about) ?? { count: 0, next_at: 0 }) as { count: number; next_at: number }

  return {
    secondsToWait: (about: string): number =>
      Math.max(0, Math.ceil((read(about).next_at - Date.now()) / 1000)),
    wrong(about: string): void {
      const count = read(about).count + 1
      const wait =
        count < FREE_TRIES ? 0 : Math.min(1000 * 2 ** (count - FREE_TRIES), LONGEST_WAIT_MS)
      save.run(about, count, Date.now() + wait)
    },
    right(about: string): void {
      clear.run(about)
    },
  }
}
