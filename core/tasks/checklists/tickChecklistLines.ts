import type { BlockAnchor } from '../blockAnchor'
import type { TaskState } from '../tickPlan'
import { anchoredBox } from './anchoredBox'
import { setChecklistBoxes } from './boxLine'

/** A task's link to its place in a note's text. */
export type TaskLine = BlockAnchor & {
  state: TaskState
  /** The note document's key of the character that starts the line. */
  lineChar: string | null
  subtask: boolean
}

/**
 * The offset of each checkbox by its line's character key. `holds` also knows characters
 * that were deleted since.
 */
export type ChecklistBoxes = ReadonlyMap<string, number> & { holds(key: string): boolean }

export type TaskLineLink = Omit<TaskLine, 'state'>

/** Writes the tasks' ticks into the boxes of their lines. */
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

/** The document's own characters decide where they know the line, the stored place elsewhere. */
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
  // A list task without a heading carries the character of its first line, whose box isn't its own.
  return line.subtask || anchoredBox(content, line) ? boxAt : null
}

/** Whether the document knew the line's character, but no line starts with it any more. */
export function taskLineGone(
  { lineChar }: Pick<TaskLine, 'lineChar'>,
  boxes?: ChecklistBoxes | null,
): boolean {
  return lineChar !== null && !!boxes && !boxes.has(lineChar) && boxes.holds(lineChar)
}
