import type { EditorState, Line } from '@codemirror/state'
import { blocksBetween } from './noteBlocks'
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

/** The selected lines that a format command changes. If there are several, skips tables, code and dividers. */
export function wordLinesIn(state: EditorState, range: Range): Line[] {
  const lines = linesIn(state, range)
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
