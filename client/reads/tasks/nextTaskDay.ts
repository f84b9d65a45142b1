import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { TaskDay } from '@fendles/core/tasks/taskDay'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'

/** When completed repeating tasks are due again. Empty if the next task was deleted, or is done too. */
export function nextTaskDayRead(doneIds: readonly ThingId[]): Read<TaskDay> {
  return makeRead(
    Sql`SELECT due_on AS dueOn, due_time AS dueTime, due_zone AS dueZone FROM entities
    WHERE kind = 'task' AND deleted_at IS NULL AND (state IS NULL OR state <> 'done')
      AND parent_entity_id IS NULL AND recurring_parent_id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(doneIds)],
  )
}
