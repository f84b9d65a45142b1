/** The server has the note, and kept other words in it than these. */
export const STALE_NOTE_TEXT_CODE = 'note_changed_elsewhere'

/**
 * True for a note that the server refused to take. Its words are nowhere but here.
 * `noteId` is our own SQL.
 */
export function isUnsentNoteSql(noteId: string): string {
  return `EXISTS (SELECT 1 FROM refused_writes r WHERE r.entity_id = ${noteId} AND ${createsNoteSql('r')})`
}

/** True for a refused operation that was to make its note. Any later one says what it changes. */
export function createsNoteSql(refusal: string): string {
  return `${refusal}.op = 'upsert' AND ${refusal}.code IS NOT '${STALE_NOTE_TEXT_CODE}' AND (${refusal}.entity = 'share_capture'
    OR (${refusal}.entity = 'item' AND ${payloadFieldSql(refusal, 'content')} IS NOT NULL
      AND ${payloadFieldSql(refusal, 'contentBase')} IS NULL))`
}

/** Null also in a payload that nobody can read, over which SQLite would fail. */
export function payloadFieldSql(refusal: string, field: string): string {
  return `json_extract(CASE WHEN json_valid(${refusal}.payload) THEN ${refusal}.payload END, '$.${field}')`
}
