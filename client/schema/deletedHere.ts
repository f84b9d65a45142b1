import { quoteText, Sql } from '@fendles/core/schema/sql'

/**
 * For notes deleted on this device, `client_state` stores the time under this prefix and the note's id. The entry is
 * removed when the note is restored or edited here.
 */
export const DELETED_HERE_PREFIX = 'note-text-deleted:'

/**
 * True for a note that was deleted on this device. Its unsent text isn't sent, because that would restore the note. If
 * a note was deleted on another device, text written here does restore it.
 */
export function isDeletedHereSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM items gone
    JOIN client_state deletion ON deletion.name = ${quoteText(DELETED_HERE_PREFIX)} || gone.id
    WHERE gone.id = ${noteId} AND gone.deleted_at IS NOT NULL)`
}
