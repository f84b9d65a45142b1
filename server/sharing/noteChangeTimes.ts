/*
 * Triggers keep one row per account and note with the time of its latest change, and the query
 * helpers compare that time with a given moment. createNoteChangeTimes has to run before either
 * query, because it creates the table that both read.
 */
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { ignoreDeletedAccounts } from '../storage/accountGuards'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { hasSharesSql } from './shares'

/**
 * An update counts only if its SET clause names `revision`, so writes to other columns of a
 * document leave the time alone.
 */
const CHANGES = [
  { event: Sql`INSERT ON note_documents`, note: Sql`id` },
  { event: Sql`UPDATE OF revision ON note_documents`, note: Sql`id` },
  { event: Sql`INSERT ON stored_files`, note: Sql`item_id` },
  { event: Sql`INSERT ON recordings`, note: Sql`item_id` },
]

/**
 * Records when text, files and recordings were last added to the notes of people who share or have shared something.
 * The rows of notes can't tell, because typed text reaches them later.
 */
export function createNoteChangeTimes(db: Database): void {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS note_change_times (
    account TEXT NOT NULL, note TEXT NOT NULL, changed_at INTEGER NOT NULL,
    PRIMARY KEY (account, note)) STRICT, WITHOUT ROWID`)
  ignoreDeletedAccounts(db, 'note_change_times')
  CHANGES.forEach(({ event, note }, index) => {
    const trigger = Sql`note_change_times_${index}`
    // Dropping first lets an edited event or condition replace the trigger already stored in the
    // database. `WHEN` is tested at the moment of the change, so earlier changes are not added
    // afterwards.
    db.exec(Sql`DROP TRIGGER IF EXISTS ${trigger};
      CREATE TRIGGER ${trigger} AFTER ${event} WHEN ${hasSharesSql(Sql`NEW.account`)} BEGIN
        INSERT INTO note_change_times VALUES (NEW.account, NEW.${note}, CAST(round(unixepoch('subsec') * 1000) AS INTEGER))
          ON CONFLICT DO UPDATE SET changed_at = excluded.changed_at;
      END`)
  })
}

export function wasChangedSince(
  db: Database,
  { account, note, since }: { account: AccountId; note: NoteId; since: number },
): boolean {
  const sql = Sql`SELECT 1 WHERE ${wasChangedSinceSql({ account: Sql`?`, note: Sql`?`, since: Sql`?` })}`
  return prepared(db, sql).get(account, note, since) !== undefined
}

/** `since` is in milliseconds since 1970. */
export function wasChangedSinceSql(change: { account: Sql; note: Sql; since: Sql }): Sql {
  const { account, note, since } = change
  // The bound is inclusive: with `changed_at` 5000, a `since` of 5000 matches and 5001 doesn't. A
  // note without a row counts as unchanged.
  return Sql`EXISTS (SELECT 1 FROM note_change_times AS c
    WHERE c.account = ${account} AND c.note = ${note} AND c.changed_at >= ${since})`
}
