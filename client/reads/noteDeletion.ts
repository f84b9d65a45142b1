import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isInNoteSql } from './fileInText'
import { makeRead, type Read } from './makeRead'

export type NoteBelongings = {
  /** The number of tasks that are only on this note. For a checklist, counts its lines. */
  taskCount: number
  /** A JSON list of the names of its files. Photos may have no name. */
  filenames: string
  recordingCount: number
  /** Fendles with no other notes: a JSON list with their names and parent ids. */
  emptiedFendles: string
}

/** What to tell the person before they delete a note. */
export function noteBelongingsRead(noteId: NoteId): Read<NoteBelongings> {
  return makeRead(
    Sql`SELECT
      (SELECT count(*) FROM item_entities link
        JOIN entities task ON task.id = link.entity_id AND task.deleted_at IS NULL
        WHERE link.item_id = ?1 AND link.deleted_at IS NULL AND task.kind = 'task'
          AND NOT EXISTS (SELECT 1 FROM entities line
            WHERE line.parent_entity_id = task.id AND line.deleted_at IS NULL)
          AND NOT EXISTS (SELECT 1 FROM item_entities other
            JOIN items note ON note.id = other.item_id AND note.deleted_at IS NULL
            WHERE other.entity_id = task.id AND other.deleted_at IS NULL
              AND other.item_id <> ?1)) AS taskCount,
      (SELECT json_group_array(filename) FROM (
        SELECT filename FROM attachments WHERE item_id = ?1 AND deleted_at IS NULL
          AND ${isInNoteSql(Sql`attachments.id`, Sql`?1`)}
        UNION ALL SELECT filename FROM files_to_send WHERE item_id = ?1
          AND belongs_to = 'attachment' AND id NOT IN (SELECT id FROM attachments)
          AND ${isInNoteSql(Sql`files_to_send.id`, Sql`?1`)})) AS filenames,
      (SELECT count(*) FROM recordings
        WHERE item_id = ?1 AND deleted_at IS NULL) AS recordingCount,
      (SELECT json_group_array(json_object('name', fendle.name, 'parentId', fendle.parent_id))
        FROM item_categories filing
        JOIN categories fendle ON fendle.id = filing.category_id AND fendle.deleted_at IS NULL
        WHERE filing.item_id = ?1 AND filing.deleted_at IS NULL
          AND NOT EXISTS (SELECT 1 FROM item_categories other
            JOIN items note ON note.id = other.item_id AND note.deleted_at IS NULL
            WHERE other.category_id = fendle.id AND other.deleted_at IS NULL
              AND other.item_id <> ?1)) AS emptiedFendles`,
    [noteId],
  )
}
