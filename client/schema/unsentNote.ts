import { quoteText, Sql } from '@fendles/core/schema/sql'

/** The server has the note, but ignored an edit of its text, because the note had been changed elsewhere. */
export const STALE_NOTE_TEXT_CODE = 'note_changed_elsewhere'

/** True for a note that the server refused to create. Its text exists only on this device. */
export function isUnsentNoteSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM refused_writes r WHERE r.entity_id = ${noteId} AND ${createsNoteSql(Sql`r`)})`
}

/** True for a refused operation that would have created its note. Later edits contain a `contentBase`. */
export function createsNoteSql(refusal: Sql): Sql {
  return Sql`${refusal}.op = 'upsert' AND ${refusal}.code IS NOT ${quoteText(STALE_NOTE_TEXT_CODE)} AND (${refusal}.entity = 'share_capture'
    OR (${refusal}.entity = 'item' AND ${payloadFieldSql(refusal, 'content')} IS NOT NULL
      AND ${payloadFieldSql(refusal, 'contentBase')} IS NULL))`
}

/** Null if the payload isn't valid JSON, because SQLite's JSON functions would fail. */
export function payloadFieldSql(refusal: Sql, field: string): Sql {
  return Sql`json_extract(CASE WHEN json_valid(${refusal}.payload) THEN ${refusal}.payload END, ${quoteText(`$.${field}`)})`
}
