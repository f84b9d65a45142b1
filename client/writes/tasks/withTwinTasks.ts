import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import {
  type PlannedWrite,
  planTick,
  planUntick,
  type StateOfTask,
} from '@fendles/core/tasks/tickPlan'
import type { WriteContext } from '../runWrite'
import { liveSubtasks, stateOfTask, type TaskRecord } from './liveTask'

/**
 * If a task was turned into a note, that note contains a second task with the original's subtasks. To the person
 * both are the same, so they are ticked and reopened together.
 */
export async function withTwinTasks(
  { tx, now }: WriteContext,
  plan: readonly PlannedWrite[],
): Promise<PlannedWrite[]> {
  const writes = [...plan]
  // This list grows during the loop, because the task in the note can have been turned into a note too.
  for (const { id, next } of writes) {
    const twins = await tx.getAll<TaskRecord>(TWIN_TASKS_SQL, [id])
    for (const twin of twins) {
      const hasSameState = (twin.state === 'done') === (next.state === 'done')
      if (hasSameState || writes.some((write) => write.id === twin.id)) continue
      const tapped = stateOfTask(twin)
      if (next.state === 'open') {
        writes.push(...planUntick({ tapped, parent: null }))
        continue
      }
      const subtasks = (await liveSubtasks(tx, twin.id)).map(stateOfTask)
      // The original may have new subtasks that are still open. Then it stays open too.
      const hasLinesOfItsOwn = twin.converted_from_id !== id && subtasks.some(isOpen)
      if (hasLinesOfItsOwn) continue
      writes.push(...planTick({ tapped, subtasks, parent: null, parentSubtasks: [] }, now))
    }
  }
  return writes
}

const TWIN_TASKS_SQL = Sql`SELECT twin.* FROM ${quoteIdent(things.name)} twin
  WHERE twin.kind = 'task' AND twin.deleted_at IS NULL AND (twin.converted_from_id = ?1
    OR twin.id = (SELECT converted_from_id FROM ${quoteIdent(things.name)} WHERE id = ?1))`

function isOpen({ state }: StateOfTask): boolean {
  return state !== 'done'
}
