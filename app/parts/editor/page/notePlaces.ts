import type { EditorView } from '@codemirror/view'
import { ySyncFacet } from 'y-codemirror.next'
import * as Y from 'yjs'

// Places in a note's text that are found again after the text has changed.

/** Keeps a place directly after the previous character, even if text is inserted there. */
export const WITH_PREVIOUS = -1

export function placeAt(view: EditorView, offset: number, side = 0): Y.RelativePosition {
  return view.state.facet(ySyncFacet).toYPos(offset, side)
}

export function placeAtEnd(view: EditorView): Y.RelativePosition {
  return placeAt(view, view.state.doc.length, WITH_PREVIOUS)
}

/**
 * The place of the caret. It stays before the text that is typed next, so that a file inserted there never splits
 * a word. If the caret is in a table cell, returns the place of the table, and files are inserted below it.
 */
export function placeOfCaret(view: EditorView): Y.RelativePosition {
  const table = document.activeElement?.closest('.table')
  const offset = table ? view.posAtDOM(table) : view.state.selection.main.head
  return placeAt(view, offset, WITH_PREVIOUS)
}

/** Undefined if the text doesn't contain the place. */
export function offsetOf(view: EditorView, place: Y.RelativePosition): number | undefined {
  const { doc } = view.state.facet(ySyncFacet).ytext
  return Y.createAbsolutePositionFromRelativePosition(place, doc)?.index
}
