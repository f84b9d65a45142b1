import { compareTexts } from '../../values/compareTexts'
import { groupBy } from '../../values/groupBy'
import type { CardRow, ChecklistFold, ChecklistLine, ListRow } from '../lists/taskList'
import { livedDayOf } from '../livedDay'
import { rowDayWording } from '../rowDayWording'
import { type Subtask, type SubtaskReadRow, subtaskFromRead } from '../taskRow'

/** The subtasks of each task, by the task's id. */
export type Checklists = ReadonlyMap<string, readonly Subtask[]>

/** `cardDay` is the day that the whole card is about. Lines for that day don't repeat it. */
export type CardDays = { cardDay: string | null; todayKey: string; zone: string }

const MAX_SHOWN_LINES = 10

export function checklistsFromRead(rows: readonly SubtaskReadRow[]): Checklists {
  const subtasks = rows.flatMap((row) =>
    row.parentTaskId === null ? [] : subtaskFromRead(row, row.parentTaskId),
  )
  const checklists = groupBy(subtasks, ({ parentTaskId }) => parentTaskId)
  for (const lines of checklists.values()) lines.sort(byChecklistOrder)
  return checklists
}

type OrderedLine = { id: string; sortKey: string | null; createdAt: string }

/** Subtasks without a sort key come last, oldest first. */
export function byChecklistOrder(a: OrderedLine, b: OrderedLine): number {
  if (a.sortKey !== b.sortKey) {
    if (a.sortKey === null) return 1
    if (b.sortKey === null) return -1
    return compareTexts(a.sortKey, b.sortKey)
  }
  return compareTexts(a.createdAt, b.createdAt) || compareTexts(a.id, b.id)
}

export function checklistLines(
  subtasks: readonly Subtask[] | undefined,
  days: CardDays,
): ChecklistFold | null {
  if (!subtasks || subtasks.length === 0) return null
  const items = subtasks.map((subtask) => checklistLine(subtask, days))
  return { open: items.filter(({ done }) => !done).length, total: items.length, items }
}

/** Subtasks and done tasks are shown without a checklist. */
export function withChecklist(
  row: ListRow,
  checklists: Checklists | null,
  days: CardDays,
): ListRow {
  if (!checklists || row.kind === 'done' || row.task.parentTaskId !== null) return row
  const checklist = checklistLines(checklists.get(row.task.id), days)
  return checklist ? { ...row, checklist } : row
}

/** Turns a subtask's own row into a line below its task. Used if both are on the same card. */
export function checklistLineOfRow(row: ListRow): ChecklistLine {
  const { task, title, kind, dayKey, right } = row
  return { key: lineKey(task), subtask: task, title, done: kind === 'done', dayKey, right }
}

/**
 * `shownLines`, such as the subtasks due today, are always visible. An expanded checklist also
 * shows its first `MAX_SHOWN_LINES` lines.
 */
export function linesUnder({ row, shownLines }: CardRow, isUnfolded: boolean): ChecklistLine[] {
  if (!row.checklist || !isUnfolded) return shownLines
  const shownKeys = new Set(shownLines.map(({ key }) => key))
  return row.checklist.items.filter(
    ({ key }, index) => index < MAX_SHOWN_LINES || shownKeys.has(key),
  )
}

function checklistLine(subtask: Subtask, { cardDay, todayKey, zone }: CardDays): ChecklistLine {
  const day = livedDayOf(subtask, zone)
  const done = subtask.state === 'done'
  const saysItsDay = day !== null && !done && day.key !== cardDay
  return {
    key: lineKey(subtask),
    subtask,
    title: subtask.text,
    done,
    dayKey: day?.key ?? null,
    right: saysItsDay ? rowDayWording(day, todayKey) : null,
  }
}

function lineKey({ id }: { id: string }): string {
  return `line:${id}`
}
