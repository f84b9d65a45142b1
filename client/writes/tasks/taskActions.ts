import type { ThingId } from '@fendles/core/ids/recordId'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import {
  type PlannedWrite,
  planReset,
  planTick,
  planUntick,
  type StateChange,
} from '@fendles/core/tasks/tickPlan'
import type { WriteContext } from '../runWrite'
import { findLiveTask, liveSubtasks, liveTask, stateOfTask, type TaskRecord } from './liveTask'
import { type InnerOp, queueTaskAction, sharedOpFields } from './queueTaskAction'
import { updateNextTask } from './repeatTasks'
import { syncChecklistBoxes } from './syncChecklistBoxes'
import { readTaskActionReceipt, type TickKind, writeTaskActionReceipt } from './taskActionReceipt'
import { TaskRuleError } from './taskRuleError'
import type { TaskStateChange } from './taskStateChange'
import { withTwinTasks } from './withTwinTasks'

/**
 * Ticks a task and its subtasks. Ticking the last open subtask also ticks its parent. If the caller provides an
 * `actionId`, repeating the action changes nothing.
 */
export function completeTask(ctx: WriteContext, taskId: ThingId, actionId?: string) {
  return tick(ctx, { taskId, actionId, kind: 'complete' })
}

export function reopenTask(ctx: WriteContext, taskId: ThingId, actionId?: string) {
  return tick(ctx, { taskId, actionId, kind: 'reopen' })
}

/** Reopens a task and all its subtasks. */
export async function resetChecklistTask(
  ctx: WriteContext,
  taskId: ThingId,
): Promise<TaskStateChange[]> {
  const task = await liveTask(ctx.tx, taskId)
  if (task.parent_entity_id !== null) {
    throw new TaskRuleError('A subtask has no subtasks to reset.')
  }
  const subtasks = await liveSubtasks(ctx.tx, taskId)
  const reset = planReset({ task: stateOfTask(task), subtasks: subtasks.map(stateOfTask) })
  const plan = await withTwinTasks(ctx, reset)
  return writePlan(ctx, { taskId, plan, actionId: ctx.newId() })
}

type Tick = { taskId: ThingId; kind: TickKind; actionId: string | undefined }

async function tick(
  ctx: WriteContext,
  { taskId, kind, actionId }: Tick,
): Promise<TaskStateChange[]> {
  const earlier = actionId && (await readTaskActionReceipt(ctx.tx, actionId, { taskId, kind }))
  if (earlier) return earlier
  const plan = await withTwinTasks(ctx, await planOf(ctx, taskId, kind))
  const changed = await writePlan(ctx, { taskId, plan, actionId: actionId ?? ctx.newId() })
  if (actionId) await writeTaskActionReceipt(ctx.tx, actionId, { taskId, kind, changed })
  return changed
}

async function planOf({ tx, now }: WriteContext, taskId: ThingId, kind: TickKind) {
  const task = await liveTask(tx, taskId)
  const parent = task.parent_entity_id && (await findLiveTask(tx, task.parent_entity_id))
  const family = { tapped: stateOfTask(task), parent: parent ? stateOfTask(parent) : null }
  if (kind === 'reopen') return planUntick(family)
  const subtasks = task.parent_entity_id === null ? await liveSubtasks(tx, taskId) : []
  const parentSubtasks = parent ? await liveSubtasks(tx, parent.id) : []
  return planTick(
    {
      ...family,
      subtasks: subtasks.map(stateOfTask),
      parentSubtasks: parentSubtasks.map(stateOfTask),
    },
    now,
  )
}

type Plan = { taskId: ThingId; plan: readonly PlannedWrite[]; actionId: string }

async function writePlan(
  ctx: WriteContext,
  { taskId, plan, actionId }: Plan,
): Promise<TaskStateChange[]> {
  const changes = plan.map(({ change }) => ({
    ...change,
    after: { ...change.after, stateChangeId: actionId },
  }))
  await writeStates(ctx, { taskId, actionId, writes: plan.map(stateWriteOf), changes })
  return changes
}

/**
 * Undoes the changes, but skips tasks that have changed since, for example because somebody else has ticked a line of a
 * shared list. Throws if all have changed.
 */
export async function undoTaskStateChanges(
  ctx: WriteContext,
  changes: readonly TaskStateChange[],
): Promise<void> {
  if (changes.length === 0) return
  const unchanged: TaskStateChange[] = []
  for (const change of changes) {
    const task = await findLiveTask(ctx.tx, change.id)
    if (task && isUnchangedSince(task, change.after)) unchanged.push(change)
  }
  const [first] = unchanged
  if (!first) throw new TaskRuleError(TASK_CHANGED)
  const writes: StateWrite[] = unchanged.map(({ id, state, stateAt, after, originChange }) => ({
    id,
    // Ticking an imported task set its `origin` to "person", which shows it in lists. Undo hides it
    // again.
    payload: {
      state,
      stateAt,
      ...(originChange?.before === 'imported' && { origin: originChange.before }),
    },
    expectedFields: after,
  }))
  writes.push(...(await parentToReopen(ctx, unchanged)))
  await writeStates(ctx, { taskId: first.id, actionId: ctx.newId(), writes })
}

/** Undoing the tick of a subtask also reopens its parent, if that was ticked later. */
async function parentToReopen(
  ctx: WriteContext,
  changes: readonly TaskStateChange[],
): Promise<StateWrite[]> {
  const [tapped] = changes
  if (!tapped || tapped.state === 'done') return []
  const [, ...parent] = await planOf(ctx, tapped.id, 'reopen')
  const plan = await withTwinTasks(ctx, parent)
  return plan.filter(({ id }) => !changes.some((change) => change.id === id)).map(stateWriteOf)
}

const TASK_CHANGED = 'This task changed. Open it again before undoing.'

function isUnchangedSince(task: TaskRecord, after: TaskStateChange['after']): boolean {
  return (
    task.state === after.state &&
    task.state_at === after.stateAt &&
    task.state_change_id === after.stateChangeId
  )
}

type StateWrite = {
  id: ThingId
  payload: Pick<StateChange, 'state' | 'stateAt'> & { origin?: 'person' | 'imported' }
  /** The task's previous state. If another device has changed it differently, the server refuses the whole action. */
  expectedFields: { state: string | null; stateAt: string | null; stateChangeId: string | null }
}

function stateWriteOf({ id, payload, change }: PlannedWrite): StateWrite {
  const { state, stateAt, beforeChangeId: stateChangeId } = change
  return { id, payload, expectedFields: { state, stateAt, stateChangeId } }
}

type StateWrites = {
  taskId: ThingId
  actionId: string
  writes: readonly StateWrite[]
  changes?: TaskStateChange[]
}

async function writeStates(
  ctx: WriteContext,
  { taskId, actionId, writes, changes }: StateWrites,
): Promise<void> {
  const taskOps: InnerOp[] = []
  for (const { id, payload, expectedFields } of writes) {
    const { state, stateAt: state_at, origin } = payload
    const columns: RowChanges<typeof things> = { state, state_at, origin }
    await ctx.update(things, id, { ...columns, state_change_id: actionId, updated_at: ctx.now })
    const change = { ...payload, expectedFields }
    taskOps.push({ ...sharedOpFields(ctx), entity: 'entity', entityId: id, payload: change })
  }
  const { operations, edit } = await syncChecklistBoxes(
    ctx,
    writes.map(({ id }) => id),
  )
  await queueTaskAction(ctx, {
    actionId,
    taskId,
    operations: [...taskOps, ...operations],
    edit,
    changes,
  })
  for (const { id, expectedFields } of writes) {
    await updateNextTask(ctx, { id, state: expectedFields.state })
  }
}
