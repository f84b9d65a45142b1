/*
 * Turns the flat rows of a card into entries, each with the subtasks shown below it, and keeps the
 * order of the remaining rows.
 */
import { groupBy } from '../../values/groupBy'
import { byChecklistOrder, checklistLineOfRow } from '../checklists/checklistLines'
import type { CardRow, ListRow } from './taskList'

/** Moves subtasks below their task if both are on the card. Other subtasks show their task's name. */
export function arrangeOnCard(rows: readonly ListRow[]): CardRow[] {
  const tasks = rows.filter(({ task }) => task.parentTaskId === null)
  // Allows null so that a task's missing parent can be looked up too. It is never found, so tasks
  // stay entries of their own.
  const taskIds = new Set<string | null>(tasks.map(({ task }) => task.id))
  const isUnderTask = ({ task }: ListRow) => taskIds.has(task.parentTaskId)
  const linesByTask = groupBy(rows.filter(isUnderTask), ({ task }) => task.parentTaskId)
  return rows
    .filter((row) => !isUnderTask(row))
    .map((row) => {
      const lines = linesByTask.get(row.task.id) ?? []
      lines.sort((a, b) => byChecklistOrder(a.task, b.task))
      return { kind: 'row', row: withTaskLine(row), shownLines: lines.map(checklistLineOfRow) }
    })
}

function withTaskLine(row: ListRow): ListRow {
  const { parentTaskId: id, parentName: text } = row.task
  // Rows without a parent, or without a name for it, pass through unchanged.
  return id !== null && text ? { ...row, taskLine: { id, text } } : row
}
