import type * as Y from 'yjs'
import { anchoredBox } from '../anchoredBox'
import { anchoredLines } from '../anchoredLines'
import { readBoxLine } from '../boxLine'
import { boxKeyOf } from '../checklistBoxes'
import { lineCharsOf } from '../lineChars'
import { isListTask } from '../linkedTask'
import { textLineAt } from '../textLines'
import type { LineTask } from './lineTask'

/**
 * Finds the checklist lines of tasks that have no `lineChar` yet, by comparing `before` with
 * `body`. Sets `lineChar` to the permanent id of the first character of the line's checkbox. `lost`
 * contains the ids of tasks whose line is in `before` but no longer in `body`.
 */
export function matchByText(
  tasks: readonly LineTask[],
  { before, body }: { before: string; body: Y.Text },
): { tasks: LineTask[]; lost: Set<string> } {
  const lost = new Set<string>()
  const isUnmatched = (task: LineTask) =>
    task.lineChar === null && !isListTask(task) && task.anchor !== null
  if (!tasks.some(isUnmatched)) return { tasks: [...tasks], lost }

  const text = body.toString()
  const chars = lineCharsOf(body)
  const linesNow = anchoredLines(before, text)
  const takenChars = new Set(tasks.map(({ lineChar }) => lineChar))
  const matched = tasks.map((task) => {
    const { anchor } = task
    if (!isUnmatched(task) || !anchor || !anchoredBox(before, anchor)) return task
    const starts = linesNow(anchor)
    if (starts.length === 0) lost.add(task.id)
    for (const start of starts) {
      const line = readBoxLine(textLineAt(text, start))
      const lineChar = line && boxKeyOf(text, line, chars)
      if (!lineChar || takenChars.has(lineChar)) continue
      takenChars.add(lineChar)
      return { ...task, lineChar }
    }
    return task
  })
  return { tasks: matched, lost }
}
