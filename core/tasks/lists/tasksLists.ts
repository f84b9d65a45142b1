import type { Instant } from '../../dates/zones'
import type { Checklists } from '../checklists/checklistLines'
import type { Subtask, TaskRow } from '../taskRow'
import { buildNoDate } from './noDateList'
import { classifyTasks } from './taskClasses'
import type { TaskCard, TaskList } from './taskList'
import { buildToday } from './todayList'
import { buildUpcoming } from './upcomingList'

/** The three lists of the Tasks tab, and the zone they were built for. */
export type TasksLists = { today: TaskList; upcoming: TaskList; noDate: TaskList; tz: string }

export function buildTasksLists(input: {
  open: readonly TaskRow[]
  doneToday: readonly TaskRow[] | null
  hasDone: boolean
  now: Instant
  tz: string
  suggest: boolean
}): TasksLists {
  const { open, doneToday, hasDone, now, tz, suggest } = input
  const classes = classifyTasks(open, now, tz)
  const { cards, count } = buildToday({ classes, doneToday, hasDone, now, tz, suggest })
  return {
    // An empty day says so on its card, beside the tasks done today.
    today: { cards, count, emptyLine: null },
    upcoming: buildUpcoming(classes, now, tz),
    noDate: buildNoDate(classes),
    tz,
  }
}

/**
 * Of the first tasks by their day, those that keep their places when the others come: the days
 * before the first one that can still change. `limit` is how many were asked for.
 */
export function settledTasks(
  first: readonly TaskRow[],
  { limit, checklists }: { limit: number; checklists: Checklists },
): readonly TaskRow[] {
  const last = first.at(-1)
  if (!last || first.length < limit) return first
  const known = new Set(first.map(({ id }) => id))
  // A line with a day of its own stands under its task, wherever that is.
  const belongsTogether = ({ id, parentTaskId }: TaskRow) => [
    ...(parentTaskId === null ? [] : [parentTaskId]),
    ...(checklists.get(id) ?? []).filter(isOpenWithDay).map((line) => line.id),
  ]
  const firstThatChanges = first.find(
    (task) => task.dueOn === last.dueOn || belongsTogether(task).some((id) => !known.has(id)),
  )
  const end = first.findIndex(({ dueOn }) => dueOn === firstThatChanges?.dueOn)
  return first.slice(0, end)
}

function isOpenWithDay({ state, dueOn }: Subtask): boolean {
  return state === 'open' && dueOn !== null
}

/**
 * What today's list begins with while only these tasks of its first days are known. Null without
 * any.
 */
export function buildTodayBeginning(
  first: readonly TaskRow[],
  now: Instant,
  tz: string,
): TaskList | null {
  const { cards, count } = buildToday({
    classes: classifyTasks(first, now, tz),
    doneToday: null,
    now,
    tz,
  })
  return count === 0 ? null : { cards: cards.flatMap(onlyRows), count, emptyLine: null }
}

/** Without what is done to all of a card, because it isn't all there. */
function onlyRows({ head, entries, ...card }: TaskCard): TaskCard[] {
  const rows = entries.filter(({ kind }) => kind === 'row')
  if (rows.length === 0) return []
  return [{ ...card, head: head && { text: head.text, tone: head.tone }, entries: rows }]
}
