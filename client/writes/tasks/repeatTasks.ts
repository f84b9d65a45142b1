import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import {
  isUnchangedSinceRepeat,
  nextTaskAfter,
  nextTaskId,
  repeats,
} from '@fendles/core/tasks/nextTask'
import type { WriteContext } from '../runWrite'
import { findLiveTask, liveSubtasks, type TaskRecord } from './liveTask'

// Ticking a repeating task creates the next one. Reopening the task deletes the next one, unless
// that has been changed since. The server does the same, so these changes aren't sent.

/** Call this after ticking or reopening tasks. `state` is a task's previous state. */
export async function followTaskStates(
  ctx: WriteContext,
  changes: readonly { id: string; state: string | null }[],
): Promise<void> {
  for (const { id, state } of changes) {
    const task = await findLiveTask(ctx.tx, id)
    if (!task || !repeats(task) || (task.state === 'done') === (state === 'done')) continue
    if (task.state === 'done') await makeNextTask(ctx, task)
    else await deleteNextTask(ctx, task)
  }
}

async function makeNextTask(ctx: WriteContext, task: TaskRecord): Promise<void> {
  if (await findLiveTask(ctx.tx, nextTaskId(task))) return
  const next = nextTaskAfter(
    {
      task,
      subtasks: await liveSubtasks(ctx.tx, task.id),
      links: await ctx.tx.getAll<StoredRow<typeof thingLinks>>(
        Sql`SELECT * FROM item_entities WHERE entity_id = ? AND deleted_at IS NULL`,
        [task.id],
      ),
      filings: await ctx.tx.getAll<StoredRow<typeof thingFilings>>(
        Sql`SELECT * FROM entity_categories WHERE entity_id = ? AND deleted_at IS NULL`,
        [task.id],
      ),
    },
    { now: ctx.now, zone: getDeviceTimezone() },
  )
  for (const row of next?.tasks ?? []) await ctx.upsert(things, row)
  for (const row of next?.links ?? []) await ctx.upsert(thingLinks, row)
  for (const row of next?.filings ?? []) await ctx.upsert(thingFilings, row)
}

async function deleteNextTask(ctx: WriteContext, task: TaskRecord): Promise<void> {
  const next = await findLiveTask(ctx.tx, nextTaskId(task))
  if (!next) return
  const subtasks = await ctx.tx.getAll<TaskRecord>(
    Sql`SELECT * FROM entities WHERE parent_entity_id = ?`,
    [next.id],
  )
  if (!isUnchangedSinceRepeat(next, subtasks)) return
  const params = [ctx.now, JSON.stringify([next, ...subtasks].map(({ id }) => id))]
  const gone = Sql`SET deleted_at = ?1, updated_at = ?1 WHERE deleted_at IS NULL AND`
  const these = Sql`IN (SELECT value FROM json_each(?2))`
  await ctx.tx.execute(Sql`UPDATE entities ${gone} id ${these}`, params)
  await ctx.tx.execute(Sql`UPDATE item_entities ${gone} entity_id ${these}`, params)
  await ctx.tx.execute(Sql`UPDATE entity_categories ${gone} entity_id ${these}`, params)
}
