import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { findLiveTask, originOf, type TaskRecord } from './liveTask'
import { TaskRuleError } from './taskRuleError'

/** An open task in the list. Tasks with a `dueTime` can't be reordered. */
type ShownTask = Pick<
  TaskRow,
  'id' | 'parentTaskId' | 'listSortKey' | 'dueOn' | 'dueTime' | 'dueZone'
>

export type TaskMove = {
  shown: readonly ShownTask[]
  movedId: string
  toIndex: number
  /** The complete list, if only part of it is shown. Hidden tasks keep their positions. */
  whole?: readonly ShownTask[]
}

export async function reorderTasks(
  ctx: WriteContext,
  { shown, movedId, toIndex, whole = shown }: TaskMove,
): Promise<void> {
  const moved = shown.find(({ id }) => id === movedId)
  const hasDuplicates = new Set(shown.map(({ id }) => id)).size < shown.length
  const isInList = Number.isInteger(toIndex) && toIndex >= 0 && toIndex < shown.length
  if (!moved || !isInList || hasDuplicates || whole.some(({ dueTime }) => dueTime !== null)) {
    throw listChangedError()
  }
  if (shown[toIndex] === moved) return

  const stored = new Map<string, TaskRecord>()
  for (const row of whole) {
    const task = await findLiveTask(ctx.tx, row.id)
    if (!task || !isUnchangedSinceShown(task, row)) throw listChangedError()
    stored.set(row.id, task)
  }
  const orderTime = await timeAfterAll(ctx, [...stored.values()])
  const next = shown.filter((row) => row !== moved).toSpliced(toIndex, 0, moved)
  const shownIds = new Set(shown.map(({ id }) => id))
  const ordered = whole.map((row) => (shownIds.has(row.id) ? (next.shift() ?? row) : row))
  for (const [index, { id }] of ordered.entries()) {
    const task = stored.get(id)
    const listSortKey = keyAt(index)
    if (!task || task.list_sort_key === listSortKey) continue
    const claim = claimOnFirstChange(originOf(task))
    const columns = { list_sort_key: listSortKey, ...claim, updated_at: orderTime }
    await ctx.update(things, id, columns)
    await ctx.queue(
      { entity: 'entity', entityId: id, op: 'upsert', payload: { listSortKey, ...claim } },
      { clientUpdatedAt: orderTime },
    )
  }
  await writeLibraryFact(ctx.tx, lastOrderTimeKey(ctx.userId), orderTime)
}

const lastOrderTimeKey = (accountId: AccountId) => `task_order_clock:${accountId}`

const listChangedError = () => new TaskRuleError('These task rows changed. Try the move again.')

function keyAt(index: number): string {
  return `manual:${String(index).padStart(10, '0')}`
}

function isUnchangedSinceShown(task: TaskRecord, shown: ShownTask): boolean {
  return (
    task.state !== 'done' &&
    task.parent_entity_id === shown.parentTaskId &&
    task.list_sort_key === shown.listSortKey &&
    task.due_on === shown.dueOn &&
    task.due_time === shown.dueTime &&
    task.due_zone === shown.dueZone
  )
}

/**
 * A time later than every change to these tasks on this device, sent or not. With an earlier time, the server could
 * ignore the new order as outdated.
 */
async function timeAfterAll(ctx: WriteContext, tasks: readonly TaskRecord[]): Promise<string> {
  const earlier = [
    await readLibraryFact(ctx.tx, lastOrderTimeKey(ctx.userId)),
    ...tasks.map(({ updated_at }) => updated_at),
    ...(await queuedTimes(
      ctx.tx,
      tasks.map(({ id }) => id),
    )),
  ]
  return earlier.reduce<string>(laterRowTime, ctx.now)
}

async function queuedTimes(tx: LibraryReader, taskIds: readonly ThingId[]): Promise<string[]> {
  const rows = await tx.getAll<{ time: string }>(
    Sql`SELECT client_updated_at AS time FROM ${QUEUED_OPS_SQL}
    WHERE entity = 'entity' AND entity_id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(taskIds)],
  )
  return rows.map(({ time }) => time)
}
