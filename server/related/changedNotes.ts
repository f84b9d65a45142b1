import type { DatabaseSync } from 'node:sqlite'
import { transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'

/** Changes of these columns concern a note, whose id is in the column `noteId`. */
export type Watched = { table: string; columns: string; noteId: string }

export type ChangedNotes = ReturnType<typeof createChangedNotes>

/**
 * Remembers which notes have changed until somebody has seen to them. Triggers write it down, so no
 * writer can forget it, and it outlives the server.
 */
export function createChangedNotes(db: DatabaseSync, name: string, watched: Watched[]) {
  const isNew = !db.prepare('SELECT 1 FROM sqlite_schema WHERE name = ?').get(name)
  db.exec(`CREATE TABLE IF NOT EXISTS ${name} (
    account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)) STRICT, WITHOUT ROWID`)
  for (const { table, columns, noteId } of watched) {
    for (const [kind, event] of [
      ['insert', 'INSERT'],
      ['update', `UPDATE OF ${columns}`],
    ]) {
      const trigger = `${name}_${table}_${noteId}_${kind}`
      db.exec(`DROP TRIGGER IF EXISTS ${trigger};
        CREATE TRIGGER ${trigger} AFTER ${event} ON ${table} BEGIN
          INSERT INTO ${name} VALUES (NEW.account, NEW.${noteId}) ON CONFLICT DO NOTHING;
        END`)
    }
  }
  const add = db.prepare(`INSERT INTO ${name} VALUES (?, ?) ON CONFLICT DO NOTHING`)
  // The newest first, as ids begin with their time.
  const some = db.prepare(`SELECT id FROM ${name} WHERE account = ? ORDER BY id DESC LIMIT 100`)
  const forget = db.prepare(`DELETE FROM ${name} WHERE account = ? AND id = ?`)
  const nextAccount = db.prepare(`SELECT account FROM ${name} WHERE account > ? LIMIT 1`)

  return {
    /** Whether nothing had been written down yet, so that all notes from before are still to come. */
    isNew,

    add(account: string, noteId: string): void {
      add.run(account, noteId)
    },

    /** Takes one note after the other until the moment `end`. Says whether those were all. */
    seeTo(account: string, end: number, work: (noteId: string) => void): boolean {
      while (true) {
        const changed = some.all(account)
        if (changed.length === 0) return true
        for (const { id } of changed) {
          if (performance.now() > end) return false
          forget.run(account, id ?? null)
          try {
            transaction(db, () => work(String(id)))
          } catch (error) {
            if (isStorageTrouble(error)) throw error
            // One note that we fail at must not keep all the others waiting.
            console.error(error)
          }
        }
      }
    },

    *accounts(): Generator<string> {
      let account = ''
      while (true) {
        const next = nextAccount.get(account)
        if (!next) return
        account = String(next.account)
        yield account
      }
    },
  }
}
