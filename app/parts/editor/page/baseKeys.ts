import { cursorLineDown, cursorLineUp, defaultKeymap } from '@codemirror/commands'
import type { EditorView, KeyBinding } from '@codemirror/view'
import { selectedLinesIn } from './linesIn'

/**
 * CodeMirror's own keys, except for Escape, which would only clear the selection. In notes, Escape leaves the text, and
 * the selected words can then be formatted with the buttons below.
 */
export const baseKeys: KeyBinding[] = [
  { key: 'ArrowUp', run: (view) => leaveSelection(view, 'from') && cursorLineUp(view) },
  {
    key: 'ArrowDown',
    run(view) {
      const { state } = view
      const { main } = state.selection
      // After a triple click, the selection already ends on the next line.
      const isBelow = selectedLinesIn(state, main).every(({ to }) => to < main.to)
      return leaveSelection(view, 'to') && (isBelow || cursorLineDown(view))
    },
  },
  ...defaultKeymap.filter(({ key }) => key !== 'Escape'),
]

/** As in other programs, arrow keys lead from selected text to the next line, not just to its edge. */
function leaveSelection(view: EditorView, edge: 'from' | 'to'): boolean {
  const { main } = view.state.selection
  if (main.empty) return false
  view.dispatch({ selection: { anchor: main[edge] } })
  return true
}
