import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { isBlank } from '@fendles/core/ids/textFolding'
import { notes } from '@fendles/core/schema/notes'
import { recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { delete_suggestions } from '@fendles/core/schema/suggestionTables'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'

const DAY_MS = 24 * 3600_000
/** What a note has instead of words that was made for its files. Those may still be on the phone. */
const MADE_FOR_FILES = ' '
/** Written once, as an index serves only those who ask for its very condition. */
const HARDLY_A_WORD_SQL = Sql`length(content) < 5 AND title IS NULL AND deleted_at IS NULL`
const LIVE_OF_NOTE_SQL = Sql`"item_id" = ? AND "deleted_at" IS NULL`

/** Proposes to delete the notes that have held nothing for a day, and takes that back for the others. */
export function createDeleteSuggestions(db: Database) {
  db.exec(Sql`CREATE INDEX IF NOT EXISTS items_without_words ON items (account, client_updated_at)
    WHERE ${HARDLY_A_WORD_SQL}`)
  const wordless = db.prepare(Sql`SELECT id FROM items WHERE account = ? AND client_updated_at < ?
    AND ${HARDLY_A_WORD_SQL}`)
  const hasFile = db.prepare(Sql`SELECT 1 FROM stored_files WHERE account = ? AND item_id = ?`)

  return (account: AccountId): void => {
    const rows = accountRows(db, account)
    const now = isoNow()
    const isEmpty = (id: string) => {
      const note = rows.find(notes, id)
      if (!note || note.deleted_at !== null || note.title || note.parent_item_id) return false
      if (!isBlank(note.content) || note.content === MADE_FOR_FILES) return false
      const holds = [recordings, thingLinks].some(
        (table) => rows.where(table, LIVE_OF_NOTE_SQL, id)[0],
      )
      return !holds && !hasFile.get(account, id)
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
