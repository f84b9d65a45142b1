import type { BlockAnchor } from '../blockAnchor'
import type { TaskState } from '../tickPlan'
import { anchoredBox } from './anchoredBox'
import { setChecklistBoxes } from './boxLine'

/** The link between a task and its place in a note's text. */
export type TaskLine = BlockAnchor & {
  state: TaskState
  /**
   * The permanent id of the first character of the task's checkbox or heading, used to find the
   * line after edits. Null if unknown.
   */
  lineChar: string | null
  subtask: boolean
}

/**
 * Maps the `lineChar` of each line to the offset of its checkbox. `holds` tells whether the note's
 * document has ever contained a character, even if it was deleted since.
 */
export type ChecklistBoxes = ReadonlyMap<string, number> & { holds(key: string): boolean }

export type TaskLineLink = Omit<TaskLine, 'state'>

export function tickChecklistLines(
  content: string,
  lines: readonly TaskLine[],
  boxes?: ChecklistBoxes | null,
): string {
  const ticks = new Map<number, boolean>()
  for (const line of lines) {
    const boxAt = taskLineBox(content, line, boxes)
    if (boxAt !== null) ticks.set(boxAt, line.state === 'done')
  }
  return setChecklistBoxes(content, ticks)
}

/** Finds a task's checkbox by its `lineChar`, or by its words if that character is unknown. */
export function taskLineBox(
  content: string,
  line: TaskLineLink,
  boxes?: ChecklistBoxes | null,
): number | null {
  if (taskLineGone(line, boxes)) return null
  const isKnownByChar = line.lineChar !== null && boxes?.has(line.lineChar)
  if (isKnownByChar) return taskLineBoxByChar(content, line, boxes)
  return anchoredBox(content, line)?.boxAt ?? null
}

export function taskLineBoxByChar(
  content: string,
  line: TaskLineLink,
  boxes?: ChecklistBoxes | null,
): number | null {
  const boxAt = line.lineChar === null ? undefined : boxes?.get(line.lineChar)
  if (boxAt === undefined) return null
  // The task of a whole checklist has no checkbox. Without a heading, it has the `lineChar` of the
  // first line, whose checkbox belongs to a subtask.
  return line.subtask || anchoredBox(content, line) ? boxAt : null
}

/** Whether `lineChar` no longer leads to a checkbox, for example because the line was deleted. */
export function taskLineGone(
  { lineChar }: Pick<TaskLine, 'lineChar'>,
  boxes?: ChecklistBoxes | null,
): boolean {
  return lineChar !== null && !!boxes && !boxes.has(lineChar) && boxes.holds(lineChar)
}
