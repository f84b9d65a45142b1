import { quoteText, Sql } from '@fendles/core/schema/sql'

/**
 * Prefix of library facts, followed by the id of a note or task that was deleted on this device. The value is the time.
 * A note's fact is removed when the note is restored or edited here.
 */
export const DELETED_HERE_PREFIX = 'note-text-deleted:'

/**
 * True for a note that was deleted on this device. Its unsent text is only sent together with the deletion, because
 * later it would restore the note. If a note was deleted on another device, text written here does restore it.
 */
export function isDeletedHereSql(noteId: Sql): Sql {
  return Sql`EXISTS (SELECT 1 FROM items gone
    JOIN client_state deletion ON deletion.name = ${quoteText(DELETED_HERE_PREFIX)} || gone.id
    WHERE gone.id = ${noteId} AND gone.deleted_at IS NOT NULL)`
}

/** True for a deleted task if this device deleted it, alone or with its note. */
export function isTaskDeletedHereSql(task: Sql): Sql {
  // The time tells a deletion on this device from a later one, if the task was restored in between.
  return Sql`(EXISTS (SELECT 1 FROM client_state
      WHERE name = ${quoteText(DELETED_HERE_PREFIX)} || ${task}.id AND value >= ${task}.deleted_at)
    OR EXISTS (SELECT 1 FROM item_entities link WHERE link.entity_id IN (${task}.id, ${task}.parent_entity_id)
      AND link.deleted_at = ${task}.deleted_at AND ${isDeletedHereSql(Sql`link.item_id`)}))`
}
