import { EditorSelection } from '@codemirror/state'
import type { EditorView, KeyBinding } from '@codemirror/view'
import { tableBeside } from './tables/tables'

export const moveKeys: KeyBinding[] = [
  { key: 'Alt-ArrowUp', run: (view) => moveLines(view, -1) },
  { key: 'Alt-ArrowDown', run: (view) => moveLines(view, 1) },
]

/**
 * Moves the selected lines past the line above (-1) or below (1). CodeMirror's own command would take tables apart, and
 * couldn't move text past an empty line that has to stay, such as the one below a list.
 */
export function moveLines(view: EditorView, step: -1 | 1): boolean {
  const { state } = view
  if (state.readOnly) return false
  const { doc, lineBreak } = state
  const { anchor, head, from, to, empty } = state.selection.main
  const first = doc.lineAt(from)
  const end = doc.lineAt(to)
  const last = !empty && to === end.from ? doc.line(end.number - 1) : end

  let number = step < 0 ? first.number - 1 : last.number + 1
  for (; 1 <= number && number <= doc.lines; number += step) {
    const next = tableBeside(state, step, doc.line(number - step)) ?? doc.line(number)
    const passed = doc.sliceString(next.from, next.to)
    const changes =
      step < 0
        ? [
            { from: next.from, to: next.to + 1 },
            { from: last.to, insert: lineBreak + passed },
          ]
        : [
            { from: next.from - 1, to: next.to },
            { from: first.from, insert: passed + lineBreak },
          ]
    const moved = (at: number) => Math.min(doc.length, at + step * (passed.length + 1))
    const transaction = state.update({
      changes,
      selection: EditorSelection.single(moved(anchor), moved(head)),
      scrollIntoView: true,
      userEvent: 'move.line',
    })
    const { newDoc, newSelection } = transaction
    const linesAhead = (text: typeof doc, at: number) =>
      step < 0 ? text.lineAt(at).number : text.lines - text.lineAt(at).number
    // `keepLinesApart` puts an empty line back if the text needs it there.
    const isPutBack =
      passed.trim() === '' && linesAhead(newDoc, newSelection.main.head) >= linesAhead(doc, head)
    if (!isPutBack) {
      view.dispatch(transaction)
      return true
    }
  }
  return true
}
