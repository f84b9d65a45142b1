import type { EditorView, ViewUpdate } from '@codemirror/view'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import { FORMAT_COMMANDS, type FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import * as Y from 'yjs'
import { formatReport } from './formatCommands'
import { isOutsideText } from './isOutsideText'
import { chosenFormats } from './nextFormats'
import { placeAt, placeOfCaret } from './notePlaces'
import { readingPlaceIn } from './readingPlace'

type Options = {
  view: EditorView
  title: EditorView | undefined
  undo: Y.UndoManager
  send(message: PageMessage): void
}

const FORMATTING_COMMANDS = FORMAT_COMMANDS.filter((command) => !command.startsWith('history.'))

/** Tells the app where the focus, the caret and the scroll position are, and which format buttons apply there. */
export function noteReports({ view, title, undo, send }: Options) {
  let nextFrame = 0
  let lastFormat = ''
  let isFocused = false
  /** False until somebody taps, types or moves the caret. Reaching the text with Tab doesn't choose a place in it. */
  let isCaretPlaced = false

  function report(): void {
    // The app may have left or closed the note since it last scrolled, or since the app asked for a report.
    if (!view.dom.isConnected) return
    const { state, scrollDOM, contentDOM, contentHeight, documentPadding } = view
    const { from: start, to: end } = state.selection.main
    const text = state.sliceDoc(start, end)
    // `spot` is the start of the selection. `place` is where the app inserts files, or null for the end of the note.
    const spot = Y.relativePositionToJSON(placeAt(view, start))
    const place = isCaretPlaced ? Y.relativePositionToJSON(placeOfCaret(view)) : null
    send({ type: 'selection', start, end, text, spot, place })
    const format = formatMessage()
    if (JSON.stringify(format) !== lastFormat) send(format)
    lastFormat = JSON.stringify(format)
    const { scrollTop: offset } = scrollDOM
    send({ type: 'scroll', offset, isPastTitle: isPastTitle(), place: readingPlaceIn(view) })
    const height = contentDOM.offsetTop + contentHeight - documentPadding.bottom
    send({ type: 'body-measure', height })
  }

  function formatMessage(): Extract<PageMessage, { type: 'format' }> {
    const format = isOutsideText(view)
      ? { active: [], disabled: FORMATTING_COMMANDS, href: null }
      : formatReport(view.state)
    const disabled: FormatCommand[] = [...format.disabled]
    if (undo.undoStack.length === 0) disabled.push('history.undo')
    if (undo.redoStack.length === 0) disabled.push('history.redo')
    return { type: 'format', ...format, disabled }
  }

  /**
   * False for an empty title. People who can only read don't see it, so it has no height and would
   * always count as scrolled past.
   */
  function isPastTitle(): boolean {
    if (!title?.state.doc.length) return false
    const { bottom } = title.dom.getBoundingClientRect()
    return bottom <= view.scrollDOM.getBoundingClientRect().top
  }

  /** At most once per frame, because the app doesn't need every position that the caret passes. */
  function reportSoon(): void {
    cancelAnimationFrame(nextFrame)
    nextFrame = requestAnimationFrame(report)
  }

  function reportFocus(hasFocus: boolean): void {
    const focused = hasFocus && !view.state.readOnly
    if (focused !== isFocused) send({ type: 'focus', focused })
    isFocused = focused
    reportSoon()
  }

  view.scrollDOM.addEventListener('scroll', reportSoon, { passive: true })
  // These events also arrive from the title and table cells, which are separate editors.
  view.dom.addEventListener('focusin', () => reportFocus(true))
  view.dom.addEventListener('focusout', ({ relatedTarget }) => reportFocus(relatedTarget !== null))
  // A tap where the caret already is, or typing in a table cell, doesn't change the selection.
  for (const event of ['click', 'input']) {
    view.contentDOM.addEventListener(event, () => {
      isCaretPlaced = true
      reportSoon()
    })
  }

  return {
    report,
    reportSoon,
    isCaretPlaced: () => isCaretPlaced,

    onViewUpdate({ startState, state, docChanged, selectionSet, geometryChanged }: ViewUpdate) {
      isCaretPlaced ||= selectionSet
      // Turning on bold for the text typed next changes nothing else.
      const hasNewFormats = chosenFormats(startState) !== chosenFormats(state)
      if (docChanged || selectionSet || geometryChanged || hasNewFormats) reportSoon()
    },

    /** Makes the next report complete, because the app forgets what it was told when it leaves a note. */
    startAgain(): void {
      lastFormat = ''
      isFocused = false
    },
  }
}
