import type { Instant } from '../../dates/zones'
import type { Checklists } from '../checklists/checklistLines'
import type { Subtask, TaskRow } from '../taskRow'
import { buildNoDate } from './noDateList'
import { classifyTasks } from './taskClasses'
import type { TaskCard, TaskList } from './taskList'
import { buildToday } from './todayList'
import { buildUpcoming } from './upcomingList'

export type TasksLists = { today: TaskList; upcoming: TaskList; noDate: TaskList }

export function buildTasksLists(input: {
  open: readonly TaskRow[]
  doneToday: readonly TaskRow[] | null
  hasDone: boolean
  now: Instant
  zone: string
}): TasksLists {
  const { open, doneToday, hasDone, now, zone } = input
  const classes = classifyTasks(open, now, zone)
  const { cards } = buildToday({ classes, doneToday, hasDone, now, zone, suggest: true })
  return {
    // `emptyLine` is null because the Today card itself says when nothing is due.
    today: { cards, emptyLine: null },
    upcoming: buildUpcoming(classes, now, zone),
    noDate: buildNoDate(classes),
  }
}

/**
 * Returns the tasks that keep their position in the list when the rest is loaded. `first` contains
 * the first `limit` tasks by due date, so tasks of its last day may still be missing.
 */
export function tasksWithFinalPosition(
  first: readonly TaskRow[],
  { limit, checklists }: { limit: number; checklists: Checklists },
): readonly TaskRow[] {
  const last = first.at(-1)
  if (!last || first.length < limit) return first
  const loadedIds = new Set(first.map(({ id }) => id))
  // On a card, subtasks are moved below their task, even if they are due on another day.
  const parentAndSubtaskIds = ({ id, parentTaskId }: TaskRow) => [
    ...(parentTaskId === null ? [] : [parentTaskId]),
    ...(checklists.get(id) ?? []).filter(isOpenWithDay).map((line) => line.id),
  ]
  const firstThatChanges = first.find(
    (task) =>
      task.dueOn === last.dueOn || parentAndSubtaskIds(task).some((id) => !loadedIds.has(id)),
  )
  const end = first.findIndex(({ dueOn }) => dueOn === firstThatChanges?.dueOn)
  return first.slice(0, end)
}

function isOpenWithDay({ state, dueOn }: Subtask): boolean {
  return state === 'open' && dueOn !== null
}

/** The beginning of today's list, built while only the first tasks are loaded. Null if none of them are due yet. */
export function buildTodayBeginning(
  first: readonly TaskRow[],
  now: Instant,
  zone: string,
): TaskList | null {
  const { cards, emptyLine } = buildToday({
    classes: classifyTasks(first, now, zone),
    doneToday: null,
    now,
    zone,
  })
  return emptyLine === null ? { cards: cards.flatMap(onlyRows), emptyLine } : null
}

/** Removes actions for a whole card, because the card isn't complete yet. */
function onlyRows({ head, entries, ...card }: TaskCard): TaskCard[] {
  const rows = entries.filter(({ kind }) => kind === 'row')
  if (rows.length === 0) return []
  return [{ ...card, head: head && { text: head.text, tone: head.tone }, entries: rows }]
}
