import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { accountExistsSql, ignoreDeletedAccounts } from '../storage/accountGuards'
import { type Database, transaction } from '../storage/database'
import { isStorageTrouble } from '../storage/isStorageTrouble'

const MAX_BATCH_SIZE = 50

type Watched = {
  table: Sql
  columns: Sql
  /**
   * The column with the id of the note. Only missing for `entities`, the table of things: changing
   * a thing affects all notes that are linked to it.
   */
  noteColumn?: Sql
}

type BatchWork = {
  isTooMuch(noteIds: NoteId[]): boolean
  work(noteIds: NoteId[]): void
}

/**
 * Remembers which notes have changed until they are processed. Database triggers record new and changed rows, so
 * nothing is lost when the server restarts. When `name` is first used, all existing notes count as changed. Notes of
 * accounts that don't match `includesAccountSql` are ignored.
 */
export function createChangedNotes(
  db: Database,
  name: Sql,
  watched: Watched[],
  includesAccountSql = (_account: Sql) => Sql`true`,
) {
  const isNew = !db.prepare(Sql`SELECT 1 FROM sqlite_schema WHERE name = ?`).get(name)
  db.exec(Sql`CREATE TABLE IF NOT EXISTS ${name} (
    account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)) STRICT, WITHOUT ROWID`)
  ignoreDeletedAccounts(db, name)
  for (const { table, columns, noteColumn } of watched) {
    const notesOf = (row: Sql) =>
      noteColumn
        ? Sql`SELECT ${row}.account, ${row}.${noteColumn}`
        : Sql`SELECT account, item_id FROM item_entities
            WHERE account = ${row}.account AND entity_id = ${row}.id`
    for (const [kind, event, affectedNotes] of [
      [Sql`insert`, Sql`INSERT`, notesOf(Sql`NEW`)],
      // If a row moves from one note to another, both notes are affected, so read the old and the
      // new row. A thing keeps its id, so its new row is enough, and the query is faster without
      // a UNION.
      [
        Sql`update`,
        Sql`UPDATE OF ${columns}`,
        noteColumn ? Sql`${notesOf(Sql`OLD`)} UNION ${notesOf(Sql`NEW`)}` : notesOf(Sql`NEW`),
      ],
    ] as const) {
      const trigger = Sql`${name}_${table}_${noteColumn ?? Sql`notes`}_${kind}`
      // Without "WHERE true", SQLite would read ON CONFLICT as a part of the SELECT.
      db.exec(Sql`DROP TRIGGER IF EXISTS ${trigger};
        CREATE TRIGGER ${trigger} AFTER ${event} ON ${table} WHEN ${includesAccountSql(Sql`NEW.account`)} BEGIN
          INSERT INTO ${name} SELECT * FROM (${affectedNotes}) WHERE true ON CONFLICT DO NOTHING;
        END`)
    }
  }
  if (isNew)
    db.exec(
      Sql`INSERT INTO ${name} SELECT account, id FROM items WHERE ${includesAccountSql(Sql`items.account`)}`,
    )
  const add = db.prepare(Sql`INSERT INTO ${name} VALUES (?, ?) ON CONFLICT DO NOTHING`)
  // Most ids begin with the time of creation, so newer notes usually come first.
  const newestNotes = db.prepare(
    Sql`SELECT id FROM ${name} WHERE account = ? ORDER BY id DESC LIMIT 100`,
  )
  const forget = db.prepare(Sql`DELETE FROM ${name} WHERE account = ? AND id = ?`)
  const nextAccount = db.prepare(Sql`SELECT account, ${accountExistsSql(Sql`account`)} AS isThere
    FROM ${name} WHERE account > ? LIMIT 1`)
  let lastAccount = idFrom<AccountId>('')

  function* accounts(): Generator<AccountId> {
    let account = idFrom<AccountId>('')
    while (true) {
      const next = nextAccount.get(account)
      if (!next) return
      account = idFrom(String(next.account))
      if (next.isThere) yield account
    }
  }

  /**
   * If the work fails, logs the error and returns false, so that the other notes are still processed. Only throws if
   * the disk or the database is the cause.
   */
  function succeeds<Subject>(subject: Subject, work: (subject: Subject) => void): boolean {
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
     * Stops at the time `end`, but always processes at least one note, even if earlier work has used up the time. True
     * if no notes are left.
     */
    processEach(account: AccountId, end: number, work: (noteId: NoteId) => void): boolean {
      while (true) {
        const changed = newestNotes.all(account)
        if (changed.length === 0) return true
        for (const { id } of changed) {
          forget.run(account, id ?? null)
          succeeds(idFrom<NoteId>(String(id)), work)
          if (performance.now() > end) return !newestNotes.get(account)
        }
      }
    },

    /**
     * Processes several notes together, for work that is much faster that way. Starts with one note and increases the
     * number as long as `isTooMuch` allows it. `isTooMuch` must return false for a single note.
     */
    processBatches(account: AccountId, end: number, { isTooMuch, work }: BatchWork): boolean {
      let count = 1
      while (true) {
        const ids = newestNotes.all(account).map(({ id }) => idFrom<NoteId>(String(id)))
        if (ids.length === 0) return true
        while (ids.length > 0) {
          while (isTooMuch(ids.slice(0, count))) count = Math.floor(count / 2)
          const batch = ids.splice(0, count)
          count = Math.min(2 * count, MAX_BATCH_SIZE)
          for (const id of batch) forget.run(account, id)
          if (!succeeds(batch, work)) for (const id of batch) succeeds([id], work)
          if (performance.now() > end) return !newestNotes.get(account)
        }
      }
    },

    /**
     * Processes one account after another until the time `end`. The next call continues with the
     * next account. True only if nothing is left for any account.
     */
    takeTurns(end: number, processAccount: (account: AccountId) => boolean): boolean {
      const waiting = [...accounts()]
      const later = waiting.filter((account) => account > lastAccount)
      let isDone = true
      for (const account of [...later, ...waiting.slice(0, waiting.length - later.length)]) {
        lastAccount = account
        isDone = processAccount(account) && isDone
        if (performance.now() > end) return false
      }
      return isDone
    },
  }
}
