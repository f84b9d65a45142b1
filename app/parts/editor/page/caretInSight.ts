import { EditorView } from '@codemirror/view'

export function scrollToCaret(view: EditorView, options: { yMargin?: number } = {}): void {
  const { head } = view.state.selection.main
  view.dispatch({ effects: EditorView.scrollIntoView(head, options) })
}

export function isCaretInSight(view: EditorView): boolean {
  const { documentTop, scrollDOM, state } = view
  const line = view.lineBlockAt(state.selection.main.head)
  const { top, bottom } = scrollDOM.getBoundingClientRect()
  return documentTop + line.top >= top && documentTop + line.bottom <= bottom
}

/** Whether the empty space below the last line was tapped. Selecting text by dragging to there doesn't count. */
export function isUnderWords(view: EditorView, { target, clientY }: MouseEvent): boolean {
  const { scrollDOM, contentDOM, documentTop, state } = view
  if (target !== contentDOM) return target === scrollDOM
  const { bottom } = view.lineBlockAt(state.doc.length)
  return state.selection.main.empty && clientY > documentTop + bottom
}

/** Focuses the text. If the caret is out of sight, first moves it to a visible line. */
export function focusWhereRead(view: EditorView): void {
  const { hasFocus, state, scrollDOM, documentTop } = view
  if (!hasFocus && state.selection.main.empty && !isCaretInSight(view)) {
    const { top, height } = scrollDOM.getBoundingClientRect()
    const line = view.lineBlockAtHeight(top + height / 3 - documentTop)
    view.dispatch({ selection: { anchor: line.to } })
  }
  view.focus()
}
