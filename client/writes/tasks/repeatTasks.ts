import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { mayChangeNextTask, nextTaskAfter, ruleOfNextTask } from '@fendles/core/tasks/nextTask'
import type { WriteContext } from '../runWrite'
import { findLiveTask, liveSubtasks, type TaskRecord } from './liveTask'

// A repeating task that is done has a next one. The server follows the same rules (`updateNextTask` there), so these
// changes aren't sent.

/** Call this after changing a task's state, day or repeat. `before` contains its previous values of these fields. */
export async function updateNextTask(
  ctx: WriteContext,
  { id, ...before }: Pick<TaskRecord, 'id'> & Partial<TaskRecord>,
): Promise<void> {
  const task = await findLiveTask(ctx.tx, id)
  if (!task) return
  const earlier = { ...task, ...before }
  if (ruleOfNextTask(task) === ruleOfNextTask(earlier)) return
  const next = await ctx.tx.get<TaskRecord>(
    Sql`SELECT * FROM entities WHERE kind = 'task' AND recurring_parent_id = ?
    ORDER BY deleted_at IS NOT NULL`,
    [id],
  )
  const subtasks = next
    ? await ctx.tx.getAll<TaskRecord>(
        Sql`SELECT * FROM entities WHERE kind = 'task' AND parent_entity_id = ?`,
        [next.id],
      )
    : []
  if (!mayChangeNextTask(earlier, next && { task: next, subtasks })) return
  if (next?.deleted_at === null) await deleteTasks(ctx, [next, ...subtasks])
  if (ruleOfNextTask(task) !== null)
    await makeNextTask(ctx, { task, before: earlier, earlierNext: next })
}

type Repeat = { task: TaskRecord; before: TaskRecord; earlierNext: TaskRecord | null }

async function makeNextTask(ctx: WriteContext, repeat: Repeat): Promise<void> {
  const { task } = repeat
  const next = nextTaskAfter(
    {
      ...repeat,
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
    { now: ctx.now, madeAt: ctx.now, zone: getDeviceTimezone() },
  )
  for (const row of next?.tasks ?? []) await ctx.upsert(things, row)
  for (const row of next?.links ?? []) await ctx.upsert(thingLinks, row)
  for (const row of next?.filings ?? []) await ctx.upsert(thingFilings, row)
}

async function deleteTasks(ctx: WriteContext, tasks: readonly TaskRecord[]): Promise<void> {
  const params = [ctx.now, JSON.stringify(tasks.map(({ id }) => id))]
  const gone = Sql`SET deleted_at = ?1, updated_at = ?1 WHERE deleted_at IS NULL AND`
  const these = Sql`IN (SELECT value FROM json_each(?2))`
  await ctx.tx.execute(Sql`UPDATE entities ${gone} id ${these}`, params)
  await ctx.tx.execute(Sql`UPDATE item_entities ${gone} entity_id ${these}`, params)
  await ctx.tx.execute(Sql`UPDATE entity_categories ${gone} entity_id ${these}`, params)
}
