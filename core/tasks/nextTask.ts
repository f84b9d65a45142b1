import { dayNumberOf, shiftDay } from '../dates/dayKeys'
import { clockTimeInZone } from '../dates/dayMinutes'
import { dayKeyInZone } from '../dates/zones'
import { derivedId } from '../ids/derivedId'
import type { ThingId } from '../ids/recordId'
import type { thingFilings } from '../schema/fendleTables'
import type { thingLinks } from '../schema/noteTables'
import { pairId } from '../schema/pairId'
import type { NewRow, StoredRow } from '../schema/rowTypes'
import type { things } from '../schema/things'
import { byChecklistOrder } from './checklists/checklistLines'
import { spaceSortKeys } from './checklists/checklistSortKeys'
import { localDayOf, oldFieldsFromDay, zoneOfPinned } from './taskDay'
import { formatRecurrence, parseRecurrence, ruleFrom, ruleOnDay, seriesNextDay } from './taskRepeat'
import type { TaskRow } from './taskRow'

type Task = StoredRow<typeof things>

type RepeatingTask = {
  task: Task
  /** The task before the change that makes it come again. */
  before: Pick<Task, 'state'>
  subtasks: readonly Task[]
  links: readonly Pick<StoredRow<typeof thingLinks>, 'item_id'>[]
  filings: readonly Pick<StoredRow<typeof thingFilings>, 'category_id'>[]
  /** A task has only one next task, even if its day changes: the one created before is written again. */
  earlierNext: Pick<Task, 'id'> | null
}

type NextTask = {
  /** The task first, then its subtasks. */
  tasks: NewRow<typeof things>[]
  links: NewRow<typeof thingLinks>[]
  filings: NewRow<typeof thingFilings>[]
}

/** `zone` is the person's time zone. */
type When = { now: string; zone: string }

/**
 * The repeat rule that a task's next one follows. Null if there is no next one, because the task isn't done or doesn't
 * repeat.
 */
export function ruleOfNextTask(task: Task): string | null {
  const { state, due_on, recurrence, parent_entity_id } = task
  const comesAgain = state === 'done' && parent_entity_id === null && due_on !== null
  return comesAgain && parseRecurrence(recurrence) ? recurrence : null
}

/**
 * Whether a change to a task may create, replace or remove its next one. What somebody has done with the next one wins:
 * if they have changed it, it stays, and if they have deleted it, it stays deleted until the task is done again.
 * `subtasks` must include deleted ones.
 */
export function mayChangeNextTask(
  before: Task,
  next: { task: Task; subtasks: readonly Task[] } | null,
): boolean {
  if (!next) return true
  const { task, subtasks } = next
  if (task.deleted_at !== null) return ruleOfNextTask(before) === null
  // When the next task is created again, all its rows get a new time. Older subtasks were deleted before that.
  const isLeftOver = (row: Task) => row.deleted_at !== null && row.created_at < task.created_at
  return [task, ...subtasks].every(
    (row) =>
      isLeftOver(row) || (row.recurring_parent_id !== null && row.updated_at === row.created_at),
  )
}

/**
 * The id of the next task is derived from the completed one and its day. If several devices and the server create it,
 * they all create the same one.
 */
function nextTaskId({ id, due_on }: Pick<Task, 'id' | 'due_on'>): ThingId {
  return derivedId(`fendles:next-task:${id}:${due_on}`)
}

/** Returns the rows of the next task, or null if the task doesn't repeat again. */
export function nextTaskAfter(
  { task, before, subtasks, links, filings, earlierNext }: RepeatingTask,
  when: When & { madeAt: string },
): NextTask | null {
  const doneAt = task.state_at ?? when.now
  // If the repeat was only set after the task was done, the next one must not be due before that.
  const isRepeatNewer = before.state === 'done' && when.madeAt > doneAt
  const tickedAt = isRepeatNewer ? when.madeAt : doneAt
  const next = nextDayOf(task, { tickedAt, zone: when.zone })
  if (task.due_on === null || next === null) return null
  const { id } = earlierNext ?? { id: nextTaskId(task) }
  const daysLater = dayNumberOf(next.day) - dayNumberOf(task.due_on)
  const times = { created_at: when.now, updated_at: when.now, deleted_at: null }
  const ordered = subtasks.toSorted((a, b) => byChecklistOrder(orderOf(a), orderOf(b)))
  // All copies are created at the same time, so only sort keys can keep them in order.
  const sortKeys = spaceSortKeys(ordered.map(({ sort_key }) => sort_key))
  const lines = ordered.map((line, index) => {
    const lineId = derivedId<ThingId>(`fendles:next-line:${line.id}:${task.due_on}`)
    const dueOn = line.due_on && shiftDay(line.due_on, daysLater)
    const sort_key = sortKeys[index] ?? line.sort_key
    return { ...openCopy(line, { id: lineId, dueOn }, when), parent_entity_id: id, sort_key }
  })
  return {
    tasks: [{ ...openCopy(task, { id, dueOn: next.day }, when), recurrence: next.rule }, ...lines],
    // The new links have no range in the note's text, because the words there belong to the completed task.
    links: links.map(({ item_id }) => ({
      id: pairId(item_id, id),
      item_id,
      entity_id: id,
      created_by: 'user',
      ...times,
    })),
    filings: filings.map(({ category_id }) => ({
      id: pairId(id, category_id),
      entity_id: id,
      category_id,
      ...times,
    })),
  }
}

function orderOf({ id, sort_key, created_at }: Task) {
  return { id, sortKey: sort_key, createdAt: created_at }
}

export type ScheduledTask = Pick<
  TaskRow,
  'dueOn' | 'dueTime' | 'dueZone' | 'recurrence' | 'parentTaskId'
>

/** The day of the next task if this one is ticked now. */
export function nextDueDay(task: ScheduledTask, when: When): string | null {
  if (task.parentTaskId !== null) return null
  const { dueOn, dueTime, dueZone, recurrence } = task
  const next = nextDayOf(
    { due_on: dueOn, due_time: dueTime, due_zone: dueZone, recurrence },
    { tickedAt: when.now, zone: when.zone },
  )
  return next && localDayOf({ dueOn: next.day, dueTime, dueZone }, when.zone).dueOn
}

/**
 * The first day after the due date on which the task repeats. Days before the tick are skipped.
 * The day of the tick counts only if the due time is still ahead: an evening task from yesterday,
 * ticked this morning, is due again tonight.
 */
function nextDayOf(
  {
    due_on,
    due_time,
    due_zone,
    recurrence,
  }: Pick<Task, 'due_on' | 'due_time' | 'due_zone' | 'recurrence'>,
  { tickedAt, zone }: { tickedAt: string; zone: string },
) {
  const repeat = parseRecurrence(recurrence)
  if (due_on === null || repeat === null) return null
  const written = formatRecurrence(repeat)
  // Adds the day to the rule. Otherwise a task for the 31st would move to the 28th in February and stay there.
  const keepsDay = repeat.freq === 'MONTHLY' && Number(due_on.slice(8)) > 28
  const rule = keepsDay ? ruleOnDay(written, due_on) : written
  // Uses the task's time zone. In the person's time zone, it may already be the next day, which
  // would then be skipped.
  const taskZone = zoneOfPinned({ dueOn: due_on, dueTime: due_time, dueZone: due_zone }) ?? zone
  const tickedOn = dayKeyInZone(tickedAt, taskZone)
  const isStillAhead = due_time !== null && clockTimeInZone(tickedAt, taskZone) < due_time
  const day = seriesNextDay(rule, due_on, isStillAhead ? shiftDay(tickedOn, -1) : tickedOn)
  return day === null ? null : { day, rule: ruleFrom(rule, null) }
}

function openCopy(
  task: Task,
  { id, dueOn }: { id: ThingId; dueOn: string | null },
  { now, zone }: When,
) {
  const { due_time, due_zone } = task
  const day = { dueOn, dueTime: due_time, dueZone: due_zone }
  const { dueAt, dueAllDay } = oldFieldsFromDay(day, zone)
  return {
    id,
    name: task.name,
    kind: task.kind,
    // Unique, because two tasks can have the same name.
    normalized_name: id,
    created_by: task.created_by,
    name_status: task.name_status,
    attributes: task.attributes,
    attribute_meta: task.attribute_meta,
    state: 'open',
    state_at: null,
    state_change_id: null,
    due_on: dueOn,
    due_time,
    due_zone,
    due_at: dueAt,
    due_all_day: dueAllDay,
    recurrence: task.recurrence,
    remind: task.remind,
    origin: task.origin,
    sort_key: task.sort_key,
    recurring_parent_id: task.id,
    created_at: now,
    updated_at: now,
    deleted_at: null,
  }
}
