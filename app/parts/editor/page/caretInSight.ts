import { EditorView } from '@codemirror/view'
import { readComposed } from './composing'

/**
 * Wait this long before scrolling to the caret, because opening the keyboard changes the page in
 * several steps: its size, and how much of it is covered by toolbars.
 */
const RESIZE_DELAY_MS = 100

let settling: ReturnType<typeof setTimeout> | undefined
/** The height of the page before it last changed. */
let lastHeight = window.innerHeight

/**
 * Call this when the keyboard, a toolbar or the format panel may have covered the caret. Does nothing if the person had
 * already scrolled away from it.
 */
export function keepCaretInSight(): void {
  clearTimeout(settling)
  settling = setTimeout(() => {
    const height = Math.max(lastHeight, window.innerHeight)
    lastHeight = window.innerHeight
    const { activeElement } = document
    if (!(activeElement instanceof HTMLElement)) return
    // The title and table cells have their own editors.
    const editor = EditorView.findFromDOM(activeElement)
    if (editor?.hasFocus && isCaretInSight(editor, height)) scrollToCaret(editor)
  }, RESIZE_DELAY_MS)
}

export function scrollToCaret(view: EditorView, options: { yMargin?: number } = {}): void {
  // Scrolling redraws the text, which would interrupt a word that is being composed.
  readComposed(view)
  const { head } = view.state.selection.main
  view.dispatch({ effects: EditorView.scrollIntoView(head, options) })
}

/** Only looks at the caret, because its paragraph can be taller than the page. */
export function isCaretInSight(view: EditorView, pageHeight = window.innerHeight): boolean {
  const caret = view.coordsAtPos(view.state.selection.main.head)
  return caret !== null && caret.top >= 0 && caret.bottom <= pageHeight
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
