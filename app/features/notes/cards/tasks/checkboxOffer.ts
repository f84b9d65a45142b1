import type { ThingId } from '@fendles/core/ids/recordId'
import { wholeLineOf } from '@fendles/core/tasks/checklists/checkboxInserts'
import { readHeading } from '@fendles/core/tasks/checklists/checklistHeading'
import { parseChecklists } from '@fendles/core/tasks/checklists/checklists'
import { linesOf } from '@fendles/core/tasks/checklists/textLines'
import type { TaskOnNote } from './noteTaskRows'

type Note = { title: string | null; noteContent: string }

/**
 * The tasks whose lines could become checkboxes. Empty unless the whole note is a list of tasks, some of which were
 * detected automatically.
 */
export function checkboxOffer(
  { title, noteContent }: Note,
  openTasks: readonly TaskOnNote[],
): ThingId[] {
  if (parseChecklists(noteContent, title).length > 0) return []
  const byLine = new Map<number, TaskOnNote>()
  for (const task of openTasks) {
    const line = task.range && wholeLineOf(noteContent, task.range)
    if (line && !byLine.has(line.start)) byLine.set(line.start, task)
  }
  const tasks = [...byLine.values()]
  if (!tasks.some(({ listRow }) => listRow.found)) return []

  const isOnlyList = linesOf(noteContent).every((line) => {
    const words = line.text.trim()
    return (
      words === '' ||
      byLine.has(line.start) ||
      words === title?.trim() ||
      readHeading(line) !== null
    )
  })
  return isOnlyList ? tasks.map(({ listRow }) => listRow.task.id) : []
}
