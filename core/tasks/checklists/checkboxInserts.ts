import type { ThingId } from '../../ids/recordId'
import { anchorize, type BlockAnchor } from '../blockAnchor'
import { codeLinesOf } from './codeLines'
import { type TextLine, textLineAt, trimmedWords } from './textLines'

type TaskSpan = { start: number; end: number; taskId: ThingId }

/** `at` is an offset in the text as it was before any insert. */
export type TextInsert = { at: number; text: string }

type CheckboxInserts = {
  inserts: TextInsert[]
  content: string
  /** The new position of each task's words. */
  anchors: Map<string, BlockAnchor>
}

const LIST_MARKER = /^\s*((?:[-*•·+]|\d{1,3}[.)])\s+)?/

/** Adds a checkbox to each line whose whole text is a task. Null if there is no such line. */
export function checkboxInserts(text: string, spans: readonly TaskSpan[]): CheckboxInserts | null {
  const found = new Map<number, { line: TextLine; taskId: ThingId }>()
  for (const span of spans) {
    const line = wholeLineOf(text, span)
    if (line && !found.has(line.start)) found.set(line.start, { line, ...span })
  }
  if (found.size === 0) return null

  const boxes = [...found.values()]
    .sort((a, b) => a.line.start - b.line.start)
    .map(({ line, taskId }) => {
      const { at, hasMarker, words } = afterMarker(line)
      return { at, text: hasMarker ? '[ ] ' : '- [ ] ', words, taskId }
    })
  let content = ''
  let copied = 0
  const starts = boxes.map(({ at, text: box }) => {
    content += text.slice(copied, at) + box
    copied = at
    return content.length
  })
  content += text.slice(copied)

  const anchors = boxes.map(({ taskId, words }, index): [string, BlockAnchor] => {
    const start = starts[index] ?? 0
    return [taskId, anchorize(content, start, start + words.length)]
  })
  const inserts = boxes.map(({ at, text: box }) => ({ at, text: box }))
  return { inserts, content, anchors: new Map(anchors) }
}

/** The line whose whole text, apart from a list marker, is between `start` and `end`. Null for lines of code. */
export function wholeLineOf(
  text: string,
  { start, end }: Pick<TaskSpan, 'start' | 'end'>,
): TextLine | null {
  const line = textLineAt(text, start)
  if (start < 0 || end > line.end || codeLinesOf(text).has(line.start)) return null
  const { words } = afterMarker(line)
  return words !== '' && words === text.slice(start, end).trim() ? line : null
}

function afterMarker({ start, text }: TextLine) {
  const [opening = '', marker] = LIST_MARKER.exec(text) ?? []
  const { words } = trimmedWords(text.slice(opening.length), start)
  return { at: start + opening.length, hasMarker: marker !== undefined, words }
}
