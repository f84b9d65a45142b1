import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { repeatAfterMove } from '@fendles/core/tasks/repeatAfterMove'
import { checkTaskDay, oldFieldsFromDay, type TaskDay } from '@fendles/core/tasks/taskDay'
import type { DayResult } from '@fendles/core/tasks/taskMove'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import { firstDayOfRepeat, formatRecurrence, parseRecurrence } from '@fendles/core/tasks/taskRepeat'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { thingFieldsMatch } from '@fendles/core/wire/payloads/thingExpectation'
import type { WriteContext } from '../runWrite'
import { findLiveTasks, liveTask, originOf, requireTask, type TaskRecord } from './liveTask'
import { updateNextTask } from './repeatTasks'
import { TaskRuleError } from './taskRuleError'

type TaskDayEdit = {
  taskId: ThingId
  day: (Pick<TaskDay, 'dueOn'> & Partial<TaskDay>) | null
  /** If undefined, the task keeps its repeat as long as it has a due date. */
  recurrence?: string | null
}

/** Changes the due dates of all these tasks or of none. Returns the changes, for undo. */
export async function setTaskDays(
  ctx: WriteContext,
  edits: readonly TaskDayEdit[],
  zone: string,
): Promise<DayResult[]> {
  const moves: DayChange[] = []
  const tasks = await findLiveTasks(ctx.tx, idsOf(edits))
  for (const edit of edits) {
    const task = requireTask(tasks.get(edit.taskId))
    const before = dayStateOf(task)
    const after = stateAfterEdit(edit, { before, now: ctx.now, zone })
    const change = { taskId: task.id, before, after }
    if (!isSameValue(change.after, before)) moves.push({ task, change })
  }
  await writeDays(ctx, moves, zone)
  return moves.map(({ change }) => change)
}

/**
 * Undoes the changes, but skips tasks in which the same fields have changed since. Returns how many tasks were skipped,
 * or throws if all were. Ignores deleted tasks.
 */
export async function undoTaskDays(
  ctx: WriteContext,
  changes: readonly DayResult[],
  zone: string,
): Promise<number> {
  const moves: DayChange[] = []
  const tasks = await findLiveTasks(ctx.tx, idsOf(changes))
  let changedSince = 0
  for (const moved of changes) {
    const task = tasks.get(moved.taskId)
    if (!task) continue
    const before = dayStateOf(task)
    const after = stateToRestore(before, moved)
    if (isUnchangedSince(before, moved)) {
      moves.push({ task, change: { taskId: task.id, before, after } })
    } else changedSince++
  }
  if (changedSince > 0 && moves.length === 0) {
    throw new TaskRuleError('This task changed since it was moved. Its date was left alone.')
  }
  await writeDays(ctx, moves, zone)
  return changedSince
}

/** The due date and repeat from before the move. Keeps a repeat that was changed after the move. */
function stateToRestore({ recurrence }: DayState, { before, after }: DayResult): DayState {
  // A task without a due date can't repeat.
  const keepsRepeat = before.recurrence === after.recurrence && before.day.dueOn !== null
  return keepsRepeat ? { day: before.day, recurrence } : before
}

function isUnchangedSince({ day, recurrence }: DayState, { before, after }: DayResult): boolean {
  const changedRepeat = before.recurrence !== after.recurrence
  const expected = changedRepeat ? { ...after.day, recurrence: after.recurrence } : after.day
  return thingFieldsMatch({ ...day, recurrence }, expected)
}

/** A task without a due date gets the first date of its new repeat. Returns the changes for `undoTaskDays`. */
export async function setTaskRepeat(
  ctx: WriteContext,
  { taskId, rule, zone }: { taskId: ThingId; rule: string | null; zone: string },
): Promise<DayResult[]> {
  const task = await liveTask(ctx.tx, taskId)
  if (rule !== null && task.parent_entity_id !== null) {
    throw new TaskRuleError('A subtask repeats with its task.')
  }
  const recurrence = rule === null ? null : storedRepeatRule(rule)
  const needsDay = recurrence !== null && task.due_on === null
  const dueOn = needsDay ? firstDayOfRepeat(recurrence, dayKeyInZone(ctx.now, zone)) : null
  if (dueOn !== null) {
    return setTaskDays(ctx, [{ taskId, day: { dueOn }, recurrence }], zone)
  }
  const changes = { recurrence, ...claimOnFirstChange(originOf(task)) }
  await ctx.update(things, taskId, { ...changes, updated_at: ctx.now })
  await ctx.queue({ entity: 'entity', entityId: taskId, op: 'upsert', payload: changes })
  await updateNextTask(ctx, task)
  const before = dayStateOf(task)
  return [{ taskId, before, after: { ...before, recurrence } }]
}

type DayState = DayResult['before']

function dayStateOf({ due_on, due_time, due_zone, recurrence }: TaskRecord): DayState {
  return { day: { dueOn: due_on, dueTime: due_time, dueZone: due_zone }, recurrence }
}

function stateAfterEdit(
  { day, recurrence }: TaskDayEdit,
  { before, now, zone }: { before: DayState; now: string; zone: string },
): DayState {
  const checked = checkTaskDay(day)
  if (!checked.ok) throw new TaskRuleError(checked.message)
  const hasDay = checked.day.dueOn !== null
  if (recurrence === undefined) {
    const move = { from: before.day, to: checked.day, today: dayKeyInZone(now, zone), zone }
    return { day: checked.day, recurrence: repeatAfterMove(before.recurrence, move) }
  }
  if (recurrence === null) return { day: checked.day, recurrence }
  const rule = storedRepeatRule(recurrence)
  if (!hasDay) throw new TaskRuleError('A repeat needs a day.')
  return { day: checked.day, recurrence: rule }
}

export function storedRepeatRule(text: string): string {
  const rule = parseRecurrence(text)
  if (rule) return formatRecurrence(rule)
  throw new TaskRuleError('That is not a repeat the app can follow.')
}

type DayChange = { task: TaskRecord; change: DayResult }

/** Writes all rows, then all operations, because hundreds of overdue tasks can be moved at once. */
async function writeDays(
  ctx: WriteContext,
  moves: readonly DayChange[],
  zone: string,
): Promise<void> {
  const changed = moves.map((move) => ({ ...move, changes: changesBesidesDay(move) }))
  await ctx.updateMany(
    things,
    changed.map(({ task, change, changes }) => {
      const { dueOn: due_on, dueTime: due_time, dueZone: due_zone } = change.after.day
      return {
        id: task.id,
        changes: { due_on, due_time, due_zone, ...changes, updated_at: ctx.now },
      }
    }),
  )
  await ctx.queueMany(
    changed.map(({ task, change: { before, after }, changes }) => {
      const { dueAt, dueAllDay, scheduledFor } = oldFieldsFromDay(after.day, zone)
      const expectedFields = { ...before.day, recurrence: before.recurrence }
      const payload = { expectedFields, ...after.day, dueAt, dueAllDay, scheduledFor, ...changes }
      return { entity: 'entity', entityId: task.id, op: 'upsert', payload }
    }),
  )
  // Only done tasks have a next one.
  for (const { task } of moves) if (task.state === 'done') await updateNextTask(ctx, task)
}

function changesBesidesDay({ task, change: { before, after } }: DayChange) {
  return {
    recurrence: after.recurrence === before.recurrence ? undefined : after.recurrence,
    ...claimOnFirstChange(originOf(task)),
  }
}

const idsOf = (edits: readonly { taskId: ThingId }[]) => edits.map(({ taskId }) => taskId)
