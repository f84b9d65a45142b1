import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { inboxIdOf } from '../../operations/fendleDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { prepared } from '../../storage/prepared'

/** The Inbox can have many rows, because they are only marked as deleted when notes leave it. */
const ROWS_AT_ONCE = 500

/** Orders by rowid, which is the order of insertion and part of the index on `category_id`. */
const LATEST_SQL = Sql`SELECT rowid AS number, account, item_id, category_id, deleted_at
  FROM item_categories WHERE account = ? AND category_id = ? AND rowid < ?
  ORDER BY rowid DESC LIMIT ${ROWS_AT_ONCE}`

const IS_ONLY_IN_INBOX_SQL = Sql`filing.deleted_at IS NULL AND EXISTS (SELECT 1 FROM items
    WHERE account = filing.account AND id = filing.item_id AND deleted_at IS NULL
      AND status <> 'archived' AND classification_status <> 'pending')
  AND NOT EXISTS (SELECT 1 FROM item_categories AS other
    WHERE other.account = filing.account AND other.item_id = filing.item_id
      AND other.category_id <> filing.category_id AND other.deleted_at IS NULL)`

type Filing = { number: number; noteId: NoteId; isOnlyInInbox: 0 | 1 }

/**
 * Yields the notes that are only in the Inbox, roughly newest first. Leaves out archived notes and notes that are about
 * to be filed automatically. Yields null for each row it leaves out, so that callers can pause there.
 */
export function* notesInInbox(rows: AccountRows): Generator<NoteId | null, void> {
  const inboxId = inboxIdOf(rows)
  const sql = Sql`SELECT number, item_id AS noteId, (${IS_ONLY_IN_INBOX_SQL}) AS isOnlyInInbox
    FROM (${LATEST_SQL}) AS filing`
  let before = Number.MAX_SAFE_INTEGER
  while (true) {
    const page = prepared(rows.db, sql).all(rows.account, inboxId, before) as Filing[]
    for (const { noteId, isOnlyInInbox } of page) yield isOnlyInInbox ? noteId : null
    const last = page.at(-1)
    if (!last) return
    before = last.number
  }
}
