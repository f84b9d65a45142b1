import { EditorView } from '@codemirror/view'

let hasJustEntered = false

/**
 * If somebody reaches the text with Tab, the next Tab goes on to the next control instead of changing the text. Any
 * other key ends this.
 */
export const passWithTab = EditorView.domEventObservers({
  focus(_, view) {
    hasJustEntered = true
    // Ends the mode in which Tab leaves the text, if it is left from an earlier visit. With `false`, this would also end
    // it for people who turned it on with Ctrl+M.
    view.setTabFocusMode(0)
  },
  keydown() {
    hasJustEntered = false
  },
  keyup({ key }, view) {
    // The key was pressed on the previous control and released here.
    if (key === 'Tab' && hasJustEntered) view.setTabFocusMode(Number.POSITIVE_INFINITY)
  },
})
