/*
 * Narrows the given ids to notes that the account doesn't own, then deletes the account's rows for
 * them from each listed table.
 */
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { note_doc_downloads, note_looks } from '@fendles/core/schema/noteTables'
import {
  note_people_actions,
  share_people,
  shared_fendle_links,
  shared_note_copies,
  shared_note_details,
} from '@fendles/core/schema/sharingTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'

/**
 * Each table is paired with the column that holds the note's id. A table left out of this list
 * would keep its rows after access ends.
 */
const COPIED = [
  [shared_note_copies, 'id'],
  [shared_note_details, 'id'],
  [share_people, 'note_id'],
  [shared_fendle_links, 'item_id'],
  [note_doc_downloads, 'note_id'],
  [note_people_actions, 'note_id'],
  [note_looks, 'id'],
] as const

/**
 * Some of these tables also hold rows for a person's own notes, such as `note_doc_downloads`. If
 * the account owns a but not b, passing both removes only the rows of b.
 */
const NOT_OWNED_SQL = Sql`SELECT value AS id FROM json_each(?2) AS ended
  WHERE NOT EXISTS (SELECT 1 FROM items WHERE account = ?1 AND id = ended.value)`

/** Deletes an account's copies of other people's notes that it can no longer access. */
export function removeCopies(db: Database, account: AccountId, noteIds: readonly NoteId[]): void {
  const ended = prepared(db, NOT_OWNED_SQL).all(account, JSON.stringify(noteIds))
  const ids = JSON.stringify(ended.map(({ id }) => id))
  for (const [{ name }, column] of COPIED) {
    const sql = Sql`DELETE FROM ${quoteIdent(name)}
      WHERE account = ? AND ${quoteIdent(column)} ${IS_ONE_OF_SQL}`
    prepared(db, sql).run(account, ids)
  }
}
