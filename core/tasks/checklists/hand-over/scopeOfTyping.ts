import type * as Y from 'yjs'
import { lineEndAt, lineStartAt } from '../../../values/wholeLines'
import { readBoxLine } from '../boxLine'
import { readHeading } from '../checklistHeading'
import { charKeyAt, lineCharsOf } from '../lineChars'
import { isListTask, isLive } from '../linkedTask'
import { linesOf, textLineAt } from '../textLines'
import type { TypedBatch } from '../typedBatch'
import type { LineTask } from './lineTask'
import type { EditScope } from './lineTaskPlan'

type TypedScope = EditScope & {
  /**
   * Whether the typing may affect a checklist. Usually it doesn't, and the caller skips planning, which takes a while
   * in a long note.
   */
  isAboutLists(tasks: readonly LineTask[]): boolean
}

/** The part of the text that was just changed on this device. */
export function scopeOfTyping(body: Y.Text, batch: TypedBatch): TypedScope {
  const text = body.toString()
  const { inserted, removedAt, wasRemoved } = batch
  const changed = [...inserted, ...removedAt.map((at) => ({ start: at, end: at }))]
  const keysOfChangedLines = keysAround(
    body,
    changed.flatMap(({ start, end }) => [start, end]),
  )
  const overlaps = (from: number, to: number) =>
    inserted.some(({ start, end }) => start < to && end > from)
  const isRemoved: EditScope['isRemoved'] = ({ lineChar }) =>
    lineChar !== null && (wasRemoved(lineChar) || keysOfChangedLines.has(lineChar))

  return {
    isRemoved,
    hasChanged: ({ lineStart, lineEnd }) =>
      overlaps(lineStart, lineEnd) || removedAt.some((at) => at >= lineStart && at <= lineEnd),
    // Deleting text right before or after a line doesn't make it a new line.
    isNew: ({ line: { lineStart, lineEnd } }) =>
      overlaps(lineStart, lineEnd) || removedAt.some((at) => at > lineStart && at < lineEnd),
    isToggled: ({ line: { boxAt } }) => overlaps(boxAt, boxAt + 1),
    isAboutLists: (tasks) =>
      tasks.some((task) => isRemoved(task) || isKnownByWords(task)) ||
      changed
        .flatMap(({ start, end }) =>
          linesOf(text.slice(lineStartAt(text, start), lineEndAt(text, end))),
        )
        .some((line) => readBoxLine(line) !== null || readHeading(line) !== null),
  }
}

function isKnownByWords(task: LineTask): boolean {
  return isLive(task) && !isListTask(task) && task.lineChar === null
}

/**
 * The keys of the first few characters of each line at `offsets`. These can include the `lineChar`
 * of a task whose checkbox was broken, such as the "[" in "[ Tea".
 */
function keysAround(body: Y.Text, offsets: readonly number[]): Set<string> {
  const text = body.toString()
  const chars = lineCharsOf(body)
  const keys = new Set<string>()
  for (const start of new Set(offsets.map((offset) => textLineAt(text, offset).start))) {
    const opening = /^\s*\S{0,5}\s*\S?/.exec(text.slice(start, start + 100))?.[0].length ?? 0
    for (let at = start; at <= start + opening; at++) {
      const key = charKeyAt(chars, at)
      if (key !== null) keys.add(key)
    }
  }
  return keys
}
