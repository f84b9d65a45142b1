import { quoteText, Sql } from '@fendles/core/schema/sql'

/** With a note's id: when this device deleted it. Gone once somebody restored it here or wrote in it. */
export const DELETED_HERE_PREFIX = 'note-text-deleted:'

/**
 * True for a deleted note that was deleted on this device too, so that the person knew its words. What
 * is still to be sent of them then stays with the note.
 */
export function isDeletedHereSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM items gone
    JOIN client_state deletion ON deletion.name = ${quoteText(DELETED_HERE_PREFIX)} || gone.id
    WHERE gone.id = ${noteId} AND gone.deleted_at IS NOT NULL)`
}
