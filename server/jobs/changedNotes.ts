import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isThereSql, passOverDeletedAccounts } from '../storage/accountGuards'
import { type Database, transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'

const TOGETHER = 50

type Watched = {
  table: Sql
  /** A change of these concerns notes. */
  columns: Sql
  /** The column with the id of the note. Without it, these are things, and concern all their notes. */
  noteColumn?: Sql
}

type Together = {
  isTooMuch(noteIds: NoteId[]): boolean
  work(noteIds: NoteId[]): void
}

/**
 * Remembers which notes have changed until somebody has seen to them. Triggers write it down, so no
 * writer can forget it, and it outlives the server. At first that is every note there is. `isMeantSql`
 * leaves out the notes of some accounts.
 */
export function createChangedNotes(
  db: Database,
  name: Sql,
  watched: Watched[],
  isMeantSql = (_account: Sql) => Sql`true`,
) {
  const isNew = !db.prepare(Sql`SELECT 1 FROM sqlite_schema WHERE name = ?`).get(name)
  db.exec(Sql`CREATE TABLE IF NOT EXISTS ${name} (
    account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)) STRICT, WITHOUT ROWID`)
  passOverDeletedAccounts(db, name)
  for (const { table, columns, noteColumn } of watched) {
    const notesOf = (row: Sql) =>
      noteColumn
        ? Sql`SELECT ${row}.account, ${row}.${noteColumn}`
        : Sql`SELECT account, item_id FROM item_entities
            WHERE account = ${row}.account AND entity_id = ${row}.id`
    for (const [kind, event, concerned] of [
      [Sql`insert`, Sql`INSERT`, notesOf(Sql`NEW`)],
      // What goes from one note to another concerns both. A thing stays the same one: with a UNION,
      // SQLite would look through all links of the account for its notes.
      [
        Sql`update`,
        Sql`UPDATE OF ${columns}`,
        noteColumn ? Sql`${notesOf(Sql`OLD`)} UNION ${notesOf(Sql`NEW`)}` : notesOf(Sql`NEW`),
      ],
    ] as const) {
      const trigger = Sql`${name}_${table}_${noteColumn ?? Sql`notes`}_${kind}`
      db.exec(Sql`DROP TRIGGER IF EXISTS ${trigger};
        CREATE TRIGGER ${trigger} AFTER ${event} ON ${table} WHEN ${isMeantSql(Sql`NEW.account`)} BEGIN
          INSERT INTO ${name} SELECT * FROM (${concerned}) WHERE true ON CONFLICT DO NOTHING;
        END`)
    }
  }
  if (isNew)
    db.exec(
      Sql`INSERT INTO ${name} SELECT account, id FROM items WHERE ${isMeantSql(Sql`items.account`)}`,
    )
  const add = db.prepare(Sql`INSERT INTO ${name} VALUES (?, ?) ON CONFLICT DO NOTHING`)
  // The newest first, as ids begin with their time.
  const some = db.prepare(Sql`SELECT id FROM ${name} WHERE account = ? ORDER BY id DESC LIMIT 100`)
  const forget = db.prepare(Sql`DELETE FROM ${name} WHERE account = ? AND id = ?`)
  const nextAccount = db.prepare(Sql`SELECT account, ${isThereSql(Sql`account`)} AS isThere
    FROM ${name} WHERE account > ? LIMIT 1`)
  let latest = idFrom<AccountId>('')

  function* accounts(): Generator<AccountId> {
    let account = idFrom<AccountId>('')
    while (true) {
      const next = nextAccount.get(account)
      if (!next) return
      account = idFrom(String(next.account))
      if (next.isThere) yield account
    }
  }

  /** One note that we fail at must not keep all the others waiting. */
  function isDone<Subject>(subject: Subject, work: (subject: Subject) => void): boolean {
    try {
      transaction(db, () => work(subject))
      return true
    } catch (error) {
      if (isStorageTrouble(error)) throw error
      console.error(error)
      return false
    }
  }

  return {
    add(account: AccountId, noteId: NoteId): void {
      add.run(account, noteId)
    },

    /**
     * Takes one note after the other until the moment `end`, and at least one: else other work that
     * takes up all the time would keep notes waiting for good. Says whether those were all.
     */
    seeTo(account: AccountId, end: number, work: (noteId: NoteId) => void): boolean {
      while (true) {
        const changed = some.all(account)
        if (changed.length === 0) return true
        for (const { id } of changed) {
          forget.run(account, id ?? null)
          isDone(idFrom<NoteId>(String(id)), work)
          if (performance.now() > end) return !some.get(account)
        }
      }
    },

    /**
     * Takes some notes at a time, for work that is much quicker for many together. `isTooMuch` says of
     * how many it isn't, which is never a single one.
     */
    seeToTogether(account: AccountId, end: number, { isTooMuch, work }: Together): boolean {
      let count = 1
      while (true) {
        const ids = some.all(account).map(({ id }) => idFrom<NoteId>(String(id)))
        if (ids.length === 0) return true
        while (ids.length > 0) {
          while (isTooMuch(ids.slice(0, count))) count = Math.floor(count / 2)
          const together = ids.splice(0, count)
          count = Math.min(2 * count, TOGETHER)
          for (const id of together) forget.run(account, id)
          if (!isDone(together, work)) for (const id of together) isDone([id], work)
          if (performance.now() > end) return !some.get(account)
        }
      }
    },

    /**
     * Lets the people whose notes have changed take turns until the moment `end`. The next call goes
     * on with the person after the last one. Says whether everybody's notes are seen to.
     */
    takeTurns(end: number, follow: (account: AccountId) => boolean): boolean {
      const waiting = [...accounts()]
      const later = waiting.filter((account) => account > latest)
      let isDone = true
      for (const account of [...later, ...waiting.slice(0, waiting.length - later.length)]) {
        latest = account
        isDone = follow(account) && isDone
        if (performance.now() > end) return false
      }
      return isDone
    },
  }
}
