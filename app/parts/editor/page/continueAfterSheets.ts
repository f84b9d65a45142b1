import { EditorView } from '@codemirror/view'
import { FOCUS_RETURNED } from '@fendles/design/layers/returnFocus'

/** What had the focus when the app took it. Null if the person had already left it. */
let left: HTMLElement | null = null

/**
 * When a sheet of the app closes, people continue in the field where they were writing. The browser gives the focus
 * back to the page, but not to the field.
 */
export function continueAfterSheets(): void {
  document.addEventListener('focusout', ({ target }) => {
    left = target instanceof HTMLElement ? target : null
    // During this event, the browser still says that the page has the focus.
    setTimeout(() => {
      if (document.hasFocus()) left = null
    })
  })
  window.addEventListener('message', ({ source, data }) => {
    if (source !== window.parent || data !== FOCUS_RETURNED || left === null) return
    const field = EditorView.findFromDOM(left) ?? left
    field.focus()
  })
}

/** For sheets after which the person doesn't continue writing. */
export function forgetField(): void {
  left = null
}
