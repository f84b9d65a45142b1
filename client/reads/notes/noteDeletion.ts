import { isInNoteSql } from '@fendles/core/files/fileInText'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isRefusedNoteSql } from '../../schema/refusedNote'
import { makeRead, type Read } from '../makeRead'

export type NoteBelongings = {
  /** A JSON list of the ids of all sub-notes. */
  subNoteIds: string
  /** The number of tasks that are on no other note. Counts a checklist as one task, as the rows of notes do. */
  taskCount: number
  /** A JSON list of the names of all files. Photos may have no name. */
  filenames: string
  recordingCount: number
  /** Fendles with no other notes: a JSON list with their names and parent ids. */
  emptiedFendles: string
  /** 1 if the server refused one of the notes. It can't be restored later, because the server never had it. */
  isAnyRefused: 0 | 1
}

/** What is deleted together with these notes. Includes what belongs to their sub-notes. */
export function noteBelongingsRead(noteIds: readonly NoteId[]): Read<NoteBelongings> {
  return makeRead(
    Sql`WITH RECURSIVE
    gone(id) AS (SELECT value FROM json_each(?1)
      UNION SELECT part.id FROM gone
        JOIN items part ON part.parent_item_id = gone.id AND part.deleted_at IS NULL),
    tasks(id, parent_id) AS MATERIALIZED (SELECT DISTINCT task.id, task.parent_entity_id
      FROM item_entities link
      JOIN entities task ON task.id = link.entity_id AND task.deleted_at IS NULL
      WHERE link.item_id IN (SELECT id FROM gone) AND link.deleted_at IS NULL AND task.kind = 'task'
        AND NOT EXISTS (SELECT 1 FROM item_entities other
          JOIN items note ON note.id = other.item_id AND note.deleted_at IS NULL
          WHERE other.entity_id = task.id AND other.deleted_at IS NULL
            AND other.item_id NOT IN (SELECT id FROM gone)))
    SELECT
      (SELECT json_group_array(id) FROM gone
        WHERE id NOT IN (SELECT value FROM json_each(?1))) AS subNoteIds,
      (SELECT count(*) FROM tasks WHERE parent_id IS NULL OR parent_id NOT IN (
        SELECT id FROM tasks)) AS taskCount,
      (SELECT json_group_array(filename) FROM (
        SELECT filename FROM attachments WHERE item_id IN (SELECT id FROM gone)
          AND deleted_at IS NULL AND ${isInNoteSql(Sql`attachments.id`, Sql`attachments.item_id`)}
        UNION ALL SELECT filename FROM files_to_send WHERE item_id IN (SELECT id FROM gone)
          AND belongs_to = 'attachment' AND id NOT IN (SELECT id FROM attachments)
          AND ${isInNoteSql(Sql`files_to_send.id`, Sql`files_to_send.item_id`)})) AS filenames,
      (SELECT count(*) FROM recordings
        WHERE item_id IN (SELECT id FROM gone) AND deleted_at IS NULL) AS recordingCount,
      (SELECT json_group_array(json_object('name', fendle.name, 'parentId', fendle.parent_id))
        FROM categories fendle
        WHERE fendle.deleted_at IS NULL AND fendle.id IN (SELECT category_id FROM item_categories
            WHERE item_id IN (SELECT id FROM gone) AND deleted_at IS NULL)
          AND NOT EXISTS (SELECT 1 FROM item_categories other
            JOIN items note ON note.id = other.item_id AND note.deleted_at IS NULL
            WHERE other.category_id = fendle.id AND other.deleted_at IS NULL
              AND other.item_id NOT IN (SELECT id FROM gone))) AS emptiedFendles,
      EXISTS (SELECT 1 FROM gone WHERE ${isRefusedNoteSql(Sql`gone.id`)}) AS isAnyRefused`,
    [JSON.stringify(noteIds)],
  )
}
