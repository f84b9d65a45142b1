import { EditorView } from '@codemirror/view'
import { FOCUS_RETURNED } from '@fendles/design/layers/returnFocus'

let interruptedField: HTMLElement | null = null

/**
 * When a sheet of the app closes, focuses the field where the person was writing. The app itself
 * only focuses the iframe of this page.
 */
export function continueAfterSheets(): void {
  document.addEventListener('focusout', ({ target }) => {
    interruptedField = target instanceof HTMLElement ? target : null
    // During this event, `hasFocus` returns true even if the focus leaves the page.
    setTimeout(() => {
      if (document.hasFocus()) interruptedField = null
    })
  })
  window.addEventListener('message', ({ source, data }) => {
    if (source !== window.parent || data !== FOCUS_RETURNED || interruptedField === null) return
    const field = EditorView.findFromDOM(interruptedField) ?? drawnAgain(interruptedField)
    field?.focus()
  })
}

/** A tag that opened the sheet may have been drawn again since, for example because the note is on another fendle now. */
function drawnAgain(field: HTMLElement): HTMLElement | null {
  const { key } = field.dataset
  if (field.isConnected || key === undefined) return field
  return document.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`)
}

/** Called when the app ends editing, so that the field doesn't get the focus back when a sheet closes. */
export function forgetField(): void {
  interruptedField = null
}
