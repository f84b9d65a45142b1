import { EditorView } from '@codemirror/view'

let hasJustEntered = false
let leadsToPanel = false

/**
 * While the format panel is open, Tab leads to it, even from a list, where it would otherwise indent the text. Typing
 * ends this.
 */
export function leadTabToPanel(view: EditorView, isOpen: boolean): void {
  leadsToPanel = isOpen
  view.setTabFocusMode(isOpen)
}

/** A letter, also of a word that is being composed, or a new line. */
const TYPED = /^(?:.|Enter|Process)$/u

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
  keydown({ key, ctrlKey, metaKey }, view) {
    hasJustEntered = false
    if (leadsToPanel && TYPED.test(key) && !ctrlKey && !metaKey) leadTabToPanel(view, false)
  },
  keyup({ key }, view) {
    // The key was pressed on the previous control and released here.
    if (key === 'Tab' && hasJustEntered) view.setTabFocusMode(Number.POSITIVE_INFINITY)
  },
})
