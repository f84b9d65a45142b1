import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { mayChangeNextTask, nextTaskAfter, ruleOfNextTask } from '@fendles/core/tasks/nextTask'
import type { OperationContext } from './outcome'
import { deleteThings } from './thingDeletion'
import type { Thing } from './thingOf'

export type TaskContext = Pick<OperationContext, 'rows' | 'now' | 'madeAt' | 'zone'>

/**
 * Keeps a task's next one in step with it. The next one is created once the task is done and repeats, whichever comes
 * first, and removed if either is undone. Call this after changing a task. `before` is the task before the change.
 * Devices follow the same rules.
 */
export function updateNextTask(context: TaskContext, before: Thing): void {
  const { rows } = context
  const task = rows.find(things, before.id)
  if (!task || ruleOfNextTask(task) === ruleOfNextTask(before)) return
  const [next = null] = rows.first(things, LIVE_FIRST, NEXT_TASK_SQL, task.id)
  const subtasks = next ? rows.where(things, Sql`"parent_entity_id" = ?`, next.id) : []
  if (!mayChangeNextTask(before, next && { task: next, subtasks })) return
  if (next?.deleted_at === null) {
    // Deleted as if it had never been there. A device that is offline may have changed it already, and any change is
    // later than this time, so it brings the task back.
    const live = [next, ...subtasks].filter(({ deleted_at }) => deleted_at === null)
    deleteThings(
      { ...context, madeAt: task.created_at },
      live.map(({ id }) => id),
    )
  }
  if (ruleOfNextTask(task) !== null) makeNextTask(context, { task, before, earlierNext: next })
}

const LIVE_FIRST = { order: Sql`"deleted_at" IS NOT NULL`, limit: 1 }
const NEXT_TASK_SQL = Sql`"kind" = 'task' AND "recurring_parent_id" = ?`

type Repeat = { task: Thing; before: Thing; earlierNext: Thing | null }

function makeNextTask({ rows, now, madeAt, zone }: TaskContext, repeat: Repeat): void {
  const { task } = repeat
  const live = Sql`"entity_id" = ? AND "deleted_at" IS NULL`
  const next = nextTaskAfter(
    {
      ...repeat,
      subtasks: rows.where(things, Sql`"parent_entity_id" = ? AND "deleted_at" IS NULL`, task.id),
      links: rows.where(thingLinks, live, task.id),
      filings: rows.where(thingFilings, live, task.id),
    },
    { now, madeAt, zone: zone() },
  )
  for (const row of next?.tasks ?? []) rows.save(things, row)
  for (const row of next?.links ?? []) rows.save(thingLinks, row)
  for (const row of next?.filings ?? []) rows.save(thingFilings, row)
}
