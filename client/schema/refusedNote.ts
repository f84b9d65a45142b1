import { quoteText, Sql } from '@fendles/core/schema/sql'

/** The server has the note, but ignored an edit of its text, because the note had been changed elsewhere. */
export const STALE_NOTE_TEXT_CODE = 'note_changed_elsewhere'

/** True for a note that the server refused to create. Its text exists only on this device. */
export function isRefusedNoteSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM refused_writes r WHERE r.entity_id = ${noteId} AND ${createsNoteSql(Sql`r`)})`
}

/** True for an operation that creates a note, not for text edits, which have a `contentBase`. */
export function createsNoteSql(operation: Sql): Sql {
  return Sql`${operation}.op = 'upsert' AND ${operation}.code IS NOT ${quoteText(STALE_NOTE_TEXT_CODE)} AND (${operation}.entity = 'share_capture'
    OR (${operation}.entity = 'item' AND ${payloadFieldSql(operation, 'content')} IS NOT NULL
      AND ${payloadFieldSql(operation, 'contentBase')} IS NULL))`
}

/** Null if the payload isn't valid JSON, because SQLite's JSON functions would fail. */
export function payloadFieldSql(operation: Sql, field: string): Sql {
  return Sql`json_extract(CASE WHEN json_valid(${operation}.payload) THEN ${operation}.payload END, ${quoteText(`$.${field}`)})`
}
