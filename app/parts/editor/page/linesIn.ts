import type { EditorState, Line, Text } from '@codemirror/state'
import { lettersOf } from '@fendles/core/note-text/letters'
import { type LineStart, lineStartOf } from '@fendles/core/note-text/lineStart'
import { leadingMarkersLength } from './caretAtText'
import { blocksBetween, isInCode } from './noteBlocks'
import { isMarkerLine, type Range } from './styledParts'

export function linesIn(state: EditorState, { from, to }: Range): Line[] {
  const lines: Line[] = []
  for (let at = from; at <= to; ) {
    const line = state.doc.lineAt(at)
    lines.push(line)
    at = line.to + 1
  }
  return lines
}

/** Leaves out the last line if the selection ends at its start, as after a triple click on the line above. */
export function selectedLinesIn(state: EditorState, range: Range): Line[] {
  const lines = linesIn(state, range)
  return lines.length > 1 && endsAtLineStart(state, range.to) ? lines.slice(0, -1) : lines
}

/** The line below (`step` 1) or above where people can write. Skips dividers and the hidden fences of code. */
export function nextLine(state: EditorState, line: Line, step: 1 | -1): Line | null {
  const number = line.number + step
  if (number < 1 || number > state.doc.lines) return null
  const next = state.doc.line(number)
  return isMarkerLine(state, next) ? nextLine(state, next, step) : next
}

/**
 * Returns the range of the selected lines, including their hidden markers. Null unless the selection goes from the
 * start of one line to the start of a later one.
 */
export function wholeLinesIn(state: EditorState, { from, to }: Range): Range | null {
  const [first, next] = [state.doc.lineAt(from), state.doc.lineAt(to)]
  const isWhole = first.from < next.from && isAtLineStart(state, from) && endsAtLineStart(state, to)
  return isWhole ? { from: first.from, to: next.from } : null
}

/** If the note ends with an empty list item, a selection up to the end includes that item too. */
function endsAtLineStart(state: EditorState, to: number): boolean {
  const { doc } = state
  return to === doc.lineAt(to).from || (to < doc.length && isAtLineStart(state, to))
}

/** Whether there are only hidden markers between the start of the line and the offset. */
export function isAtLineStart(state: EditorState, at: number): boolean {
  const line = state.doc.lineAt(at)
  const markers = leadingMarkersLength(state, line)
  const first = lettersOf(line.text).find(({ from }) => markers <= from)
  const start = line.from + (first?.from ?? markers)
  return at === line.from || (at <= start && !isInCode(state, at))
}

/** The selected lines that a format command changes. If there are several, skips tables, fenced code and dividers. */
export function wordLinesIn(state: EditorState, range: Range): Line[] {
  const lines = selectedLinesIn(state, range)
  const [first, last] = [lines[0], lines.at(-1)]
  if (!first || !last || first === last) return lines
  const { start, tree } = blocksBetween(state, first.from, last.to)
  const skipped: Range[] = []
  tree.iterate({
    enter({ name, from, to }) {
      if (name === 'Table' || name === 'FencedCode')
        skipped.push({ from: start + from, to: start + to })
    },
  })
  const isSkipped = (line: Line) =>
    skipped.some(({ from, to }) => from <= line.to && line.from <= to)
  return lines.filter((line) => !isSkipped(line) && !isMarkerLine(state, line))
}

/** The next list item above that isn't indented further than `maxIndent`. Null if other text ends the list before. */
export function itemAbove(doc: Text, line: Line, maxIndent: number): LineStart | null {
  for (let number = line.number - 1; number > 0; number--) {
    const { text } = doc.line(number)
    const start = lineStartOf(text)
    if (start.item && start.indent.length <= maxIndent) return start
    if (!start.item && start.indent === '' && text.trim() !== '') return null
  }
  return null
}
