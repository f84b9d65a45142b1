import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { chosenNoteIdSql, LIVE_TASK_SQL } from '@fendles/core/tasks/taskConditions'
import type { TaskReadRow } from '@fendles/core/tasks/taskRow'
import { makeRead, type Read } from '../makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql } from '../notes/noteColumns'
import { SELECT_TASKS_SQL } from './taskReads'

export type TaskPageRow = TaskReadRow & {
  /** The task's own reminder setting, or that of its parent. */
  remind: string | null
  /** The full text, unlike `noteContent`. */
  noteText: string
  /** The fendle that the note has been on longest. */
  fendleId: FendleId | null
  /** The number of open subtasks of this task's parent. */
  parentOpen: number
}

export function taskPageRead(taskId: ThingId): Read<TaskPageRow> {
  return makeRead(
    Sql`SELECT task.*, coalesce(stored.remind, parent.remind) AS remind, note.content AS noteText,
      ${firstFendleSql(Sql`note`)} AS fendleId,
      (SELECT COUNT(*) FROM entities line WHERE line.parent_entity_id = task.parentTaskId
        AND line.deleted_at IS NULL AND line.state IS NOT 'done') AS parentOpen
    FROM (${SELECT_TASKS_SQL} WHERE entities.id = ? AND ${LIVE_TASK_SQL}) task
    JOIN entities stored ON stored.id = task.id
    LEFT JOIN entities parent ON parent.id = stored.parent_entity_id
    JOIN items note ON note.id = task.noteId`,
    [taskId],
  )
}

/** The note that was made from a task, and the progress of its checklist. */
export type ConvertedIntoRow = NamedNote & {
  noteId: NoteId
  done: number
  total: number
}

export function convertedIntoRead(taskId: ThingId): Read<ConvertedIntoRow> {
  const lines = (condition: Sql) =>
    Sql`(SELECT COUNT(*) FROM entities line WHERE line.parent_entity_id = checklist.id
      AND line.deleted_at IS NULL ${condition})`
  return makeRead(
    Sql`SELECT note.id AS noteId, ${namingColumnsSql(Sql`note`)},
      ${lines(Sql`AND line.state = 'done'`)} AS done, ${lines(Sql``)} AS total
    FROM entities checklist JOIN items note ON note.id = ${chosenNoteIdSql(Sql`checklist`)}
    WHERE checklist.converted_from_id = ? AND checklist.deleted_at IS NULL
    ORDER BY checklist.created_at DESC LIMIT 1`,
    [taskId],
  )
}
