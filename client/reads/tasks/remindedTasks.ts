import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { chosenNoteIdSql, OPEN_LIST_ROW_SQL } from '@fendles/core/tasks/taskConditions'
import type { TaskDay } from '@fendles/core/tasks/taskDay'
import { makeRead, type Read } from '../makeRead'

export type RemindedTaskRow = TaskDay & {
  taskId: ThingId
  noteId: NoteId
  name: string
  /** The task's own reminder setting, or that of its parent. */
  remind: string | null
}

/**
 * Open tasks with a due date, except those that the task lists hide. Throttled, because typing in a note also changes
 * these tables.
 */
export function remindedTasksRead(): Read<RemindedTaskRow> {
  const sql = Sql`SELECT entities.id AS taskId, items.id AS noteId, entities.name AS name,
      entities.due_on AS dueOn, entities.due_time AS dueTime, entities.due_zone AS dueZone,
      coalesce(entities.remind, parent_task.remind) AS remind
    FROM entities INDEXED BY entities_open_task_idx
    JOIN items ON items.id = ${chosenNoteIdSql(Sql`entities`)}
    LEFT JOIN entities parent_task ON parent_task.id = entities.parent_entity_id
    WHERE ${OPEN_LIST_ROW_SQL} AND entities.due_on IS NOT NULL
      AND (entities.parent_entity_id IS NULL
        OR (parent_task.id IS NOT NULL AND parent_task.deleted_at IS NULL))`
  return { ...makeRead(sql), throttleMs: 1000 }
}
