import type { DatabaseSync } from 'node:sqlite'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { note_doc_downloads, note_looks } from '@fendles/core/schema/noteTables'
import { quoteIdent } from '@fendles/core/schema/quoteIdent'
import {
  note_people_actions,
  share_people,
  shared_fendle_links,
  shared_note_copies,
  shared_note_details,
} from '@fendles/core/schema/sharingTables'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

/** What an account holds of others' notes, each table with its column for the note. */
const COPIED = [
  [shared_note_copies, 'id'],
  [shared_note_details, 'id'],
  [share_people, 'note_id'],
  [shared_fendle_links, 'item_id'],
  [note_doc_downloads, 'note_id'],
  [note_people_actions, 'note_id'],
  [note_looks, 'id'],
] as const

const OTHERS_SQL = `SELECT value AS id FROM json_each(?2) AS ended
  WHERE NOT EXISTS (SELECT 1 FROM items WHERE account = ?1 AND id = ended.value)`

/** Takes away what an account had of notes that it lost. */
export function removeCopies(
  db: DatabaseSync,
  account: AccountId,
  noteIds: readonly NoteId[],
): void {
  const ended = prepared(db, OTHERS_SQL).all(account, JSON.stringify(noteIds))
  const ids = JSON.stringify(ended.map(({ id }) => id))
  for (const [{ name }, column] of COPIED) {
    const sql = `DELETE FROM ${quoteIdent(name)}
      WHERE account = ? AND ${quoteIdent(column)} ${IS_ONE_OF_SQL}`
    prepared(db, sql).run(account, ids)
  }
}
