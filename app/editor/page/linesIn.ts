import type { EditorState, Line } from '@codemirror/state'
import type { Range } from './looks'

/** The lines that a range touches. */
export function linesIn(state: EditorState, { from, to }: Range): Line[] {
  const lines: Line[] = []
  for (let at = from; at <= to; ) {
    const line = state.doc.lineAt(at)
    lines.push(line)
    at = line.to + 1
  }
  return lines
}
