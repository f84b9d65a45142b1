import { quoteText, Sql } from '@fendles/core/schema/sql'
import { isRefusedNoteSql } from './refusedNote'

/**
 * Prefix of the library fact about a note whose text the server refused. The value is the id of the last refused
 * update. Once there is a newer update, the text is sent again and the fact has no effect.
 */
export const REFUSED_TEXT_PREFIX = 'note-text-refused:'

/** True for a note whose unsent text stays on this device because the server refused the text, or the whole note. */
export function isTextStuckSql(noteId: Sql): Sql {
  return Sql`(${isRefusedNoteSql(noteId)} OR EXISTS (SELECT 1 FROM client_state
    WHERE name = ${quoteText(REFUSED_TEXT_PREFIX)} || ${noteId}
      AND value = (SELECT id FROM note_text_updates WHERE item_id = ${noteId}
        ORDER BY created_at DESC, id DESC LIMIT 1)))`
}
