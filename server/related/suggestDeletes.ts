import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { type AccountId, idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { isBlank } from '@fendles/core/ids/textFolding'
import { notes } from '@fendles/core/schema/notes'
import { recordings, thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { delete_suggestions } from '@fendles/core/schema/suggestionTables'
import { stored_files } from '../files/storedFiles'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'

/** The text of a note made for its files. Never suggest deleting it: the files may arrive later. */
const MADE_FOR_FILES = ' '
/** Shared by the index and the query, because SQLite uses a partial index only for the same condition. */
const HARDLY_A_WORD_SQL = Sql`length(content) < 5 AND title IS NULL AND deleted_at IS NULL`
const LIVE_OF_NOTE_SQL = Sql`"item_id" = ? AND "deleted_at" IS NULL`
const LIVE_OR_DELETED_WITH_NOTE_SQL = Sql`"item_id" = ? AND ("deleted_at" IS NULL OR "deleted_at" = ?)`

/** Whether a note is empty, or was when it was deleted. */
export function isEmptyNote(rows: AccountRows, note: StoredRow<typeof notes>): boolean {
  if (note.title || !isBlank(note.content)) return false
  const hasRecordingOrThing = [recordings, thingLinks].some(
    (table) => rows.where(table, LIVE_OR_DELETED_WITH_NOTE_SQL, note.id, note.deleted_at)[0],
  )
  const files = rows.where(stored_files, Sql`"item_id" = ?`, note.id)
  return !hasRecordingOrThing && files.length === 0
}

/**
 * Suggests deleting empty notes that haven't been edited for a day, and withdraws the suggestion if they get content.
 */
export function createDeleteSuggestions(db: Database) {
  db.exec(Sql`CREATE INDEX IF NOT EXISTS items_without_words ON items (account, client_updated_at)
    WHERE ${HARDLY_A_WORD_SQL}`)
  const wordless = db.prepare(Sql`SELECT id FROM items WHERE account = ? AND client_updated_at < ?
    AND ${HARDLY_A_WORD_SQL}`)

  return (account: AccountId): void => {
    const rows = accountRows(db, account)
    const now = isoNow()
    const isEmpty = (id: string) => {
      const note = rows.find(notes, id)
      if (!note || note.deleted_at !== null || note.parent_item_id) return false
      return note.content !== MADE_FOR_FILES && isEmptyNote(rows, note)
    }
    const pending = Sql`"status" = 'pending' AND "reason" = 'low_value' AND "deleted_at" IS NULL`
    for (const { id, item_id } of rows.where(delete_suggestions, pending)) {
      if (!isEmpty(item_id)) {
        rows.update(delete_suggestions, id, { deleted_at: now, updated_at: now })
      }
    }
    const quiet = wordless.all(account, isoNow(new Date(Date.now() - DAY_MS)))
    for (const itemId of quiet.map(({ id }) => idFrom<NoteId>(String(id))).filter(isEmpty)) {
      if (rows.where(delete_suggestions, LIVE_OF_NOTE_SQL, itemId)[0]) continue
      rows.insert(delete_suggestions, {
        id: newId(),
        user_id: account,
        item_id: itemId,
        reason: 'low_value',
        source: 'sweep',
        status: 'pending',
        created_at: now,
        updated_at: now,
      })
    }
  }
}
