import { EditorView } from '@codemirror/view'

let hasJustEntered = false

/**
 * If somebody reaches the text with Tab, the next Tab goes on to the next control instead of changing the text. Any
 * other key ends this.
 */
export const passWithTab = EditorView.domEventObservers({
  focus(_, view) {
    hasJustEntered = true
    // In this mode, Tab leaves the text. CodeMirror ends it when another key is pressed, or after this many
    // milliseconds.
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
