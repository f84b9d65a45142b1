import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import {
  isUnchangedSinceRepeat,
  nextTaskAfter,
  nextTaskId,
  repeats,
} from '@fendles/core/tasks/nextTask'
import type { OperationContext } from './outcome'
import { deleteThing } from './thingDeletion'
import type { Thing } from './thingOf'

export type TaskContext = Pick<OperationContext, 'rows' | 'now' | 'madeAt' | 'zone'>

/**
 * When a repeating task is done, creates the next one. If the task is reopened, removes the next one again, unless it
 * has been changed. Devices follow the same rule.
 */
export function updateNextRepeat(context: TaskContext, id: string, before?: Thing): void {
  const task = context.rows.find(things, id)
  if (!task || !repeats(task) || (task.state === 'done') === (before?.state === 'done')) return
  if (task.state === 'done') makeNextTask(context, task)
  else takeNextTaskBack(context, task)
}

function makeNextTask({ rows, now, zone }: TaskContext, task: Thing): void {
  if (rows.find(things, nextTaskId(task))?.deleted_at === null) return
  const live = Sql`"entity_id" = ? AND "deleted_at" IS NULL`
  const next = nextTaskAfter(
    {
      task,
      subtasks: rows.where(things, Sql`"parent_entity_id" = ? AND "deleted_at" IS NULL`, task.id),
      links: rows.where(thingLinks, live, task.id),
      filings: rows.where(thingFilings, live, task.id),
    },
    { now, zone: zone() },
  )
  for (const row of next?.tasks ?? []) rows.save(things, row)
  for (const row of next?.links ?? []) rows.save(thingLinks, row)
  for (const row of next?.filings ?? []) rows.save(thingFilings, row)
}

function takeNextTaskBack(context: TaskContext, task: Thing): void {
  const { rows } = context
  const next = rows.find(things, nextTaskId(task))
  if (next?.deleted_at !== null) return
  const subtasks = rows.where(things, Sql`"parent_entity_id" = ?`, next.id)
  if (!isUnchangedSinceRepeat(next, subtasks)) return
  for (const { id } of [next, ...subtasks]) deleteThing(context, id)
}
