import { EditorView } from '@codemirror/view'
import { focusWhereRead } from './caretInSight'

/** Remembers which field of a note had the focus when the person left the page, such as its text or title. */
export function returnToField(note: EditorView) {
  let interrupted: HTMLElement | null = null
  note.dom.addEventListener('focusout', ({ target }) => {
    interrupted = target instanceof HTMLElement ? target : null
    // During this event, `hasFocus` returns true even if the focus leaves the page.
    setTimeout(() => {
      if (document.hasFocus()) interrupted = null
    })
  })
  return {
    /** Called when the app gives the focus back to the page, because browsers don't focus anything inside it themselves. */
    goOn(): void {
      if (!interrupted) return
      // While another note was shown, the browser forgot the caret. The editors only notice this in `selectionchange`, and
      // then place the caret again.
      document.dispatchEvent(new Event('selectionchange'))
      const wasInCell = !interrupted.isConnected && interrupted.matches('.cm-content')
      // The editor of a table cell closes when it loses the focus.
      if (wasInCell) focusWhereRead(note)
      else (EditorView.findFromDOM(interrupted) ?? drawnAgain(interrupted))?.focus()
    },

    /** Called when the app ends editing, so that the field doesn't get the focus back. */
    forget(): void {
      interrupted = null
    },
  }
}

/** A tag that opened a sheet may have been drawn again since, for example because the note is on another fendle now. */
function drawnAgain(field: HTMLElement): HTMLElement | null {
  const { key } = field.dataset
  if (field.isConnected || key === undefined) return field
  return document.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`)
}
