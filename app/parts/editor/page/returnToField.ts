import { EditorView } from '@codemirror/view'
import { ySyncFacet } from 'y-codemirror.next'
import type * as Y from 'yjs'
import { focusWhereRead } from './caretInSight'
import { offsetOf, placeAt, placeOfCaret, WITH_PREVIOUS } from './notePlaces'

/** Remembers which field of a note had the focus when the person left the page, such as its text or title. */
export function returnToField(note: EditorView) {
  let interrupted: HTMLElement | null = null
  /** The app has ended editing, so the field only gets the focus back if the person types. */
  let isOver = false
  /** Where the person began to type when the page got the focus. */
  let start: { editor: EditorView; place: Y.RelativePosition } | null = null
  note.dom.addEventListener('focusin', ({ target }) => {
    const editor = target instanceof HTMLElement ? EditorView.findFromDOM(target) : null
    // The editors of table cells have no places. The app gives the focus back to the note instead.
    const hasPlaces = editor?.state.facet(ySyncFacet) !== undefined
    start = editor && hasPlaces ? { editor, place: placeOfCaret(editor) } : null
  })
  note.dom.addEventListener('focusout', ({ target }) => {
    interrupted = target instanceof HTMLElement ? target : null
    isOver = false
    const forget = setTimeout(() => {
      // In WebKit, the window can lose the focus before the field does.
      if (document.hasFocus()) interrupted = null
    })
    // The window gets this event immediately if the focus leaves the page. Only checking `hasFocus` would be too late,
    // because the focus may be back by then, for example if somebody closes a menu as soon as it opens.
    window.addEventListener('blur', () => clearTimeout(forget), { once: true })
  })

  // After a press beside the text, the space bar scrolls.
  note.dom.addEventListener('pointerdown', () => {
    interrupted = null
  })

  /** Called for each key, because the first ones can arrive before the app's message. */
  function takeKeys(): void {
    if (!interrupted || document.activeElement !== document.body) return
    // While another note was shown, the browser forgot the caret. The editors only notice this in `selectionchange`, and
    // then place the caret again.
    document.dispatchEvent(new Event('selectionchange'))
    const wasInCell = !interrupted.isConnected && interrupted.matches('.cm-content')
    // The editor of a table cell closes when it loses the focus.
    if (wasInCell) focusWhereRead(note)
    else (EditorView.findFromDOM(interrupted) ?? drawnAgain(interrupted))?.focus()
  }

  return {
    takeKeys,

    /** Called when the app gives the focus back to the page, because browsers don't focus anything inside it themselves. */
    goOn(): void {
      if (!isOver) takeKeys()
    },

    /** Called when the app has focused the text. If a layer still covers the page, it only gets the focus afterwards. */
    begin(): void {
      interrupted = note.contentDOM
      isOver = false
    },

    /** Adds a letter that was typed before those that have already arrived here. */
    addLetter(letter: string): void {
      takeKeys()
      if (!start) return
      const { editor, place } = start
      const { state } = editor
      if (state.readOnly) return
      const from = offsetOf(editor, place)
      if (from === undefined || from === state.selection.main.head) {
        editor.dispatch({ ...state.replaceSelection(letter), userEvent: 'input.type' })
        start = { editor, place: placeOfCaret(editor) }
      } else {
        // Without a user event. Otherwise, `keepFormatting` would escape a "[" whose link is already here.
        editor.dispatch({ changes: { from, insert: letter } })
        start = { editor, place: placeAt(editor, from + letter.length, WITH_PREVIOUS) }
      }
    },

    /** Called when the app ends editing. */
    end(): void {
      isOver = true
    },
  }
}

/** A tag that opened a sheet may have been drawn again since, for example because the note is on another fendle now. */
function drawnAgain(field: HTMLElement): HTMLElement | null {
  const { key } = field.dataset
  if (field.isConnected || key === undefined) return field
  return document.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"]`)
}
