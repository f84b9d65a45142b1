import { EditorView } from '@codemirror/view'
import type { ReadingPlace } from '@fendles/core/editor-messages/readingPlace'
import * as Y from 'yjs'
import { offsetOf, placeAt } from './notePlaces'

export function readingPlaceIn(view: EditorView): ReadingPlace {
  const { top } = view.scrollDOM.getBoundingClientRect()
  const { left } = view.contentDOM.getBoundingClientRect()
  const letter = view.posAtCoords({ x: left, y: top }, false)
  return { letter: Y.relativePositionToJSON(placeAt(view, letter)), top: topOf(view, letter) }
}

/** Scrolls to where the person stopped reading. Does nothing if that part of the text was deleted. */
export function returnToPlace(view: EditorView, { letter, top }: ReadingPlace): void {
  const offset = offsetOf(view, Y.createRelativePositionFromJSON(letter))
  if (offset === undefined) return
  view.dispatch({ effects: EditorView.scrollIntoView(offset, { y: 'start' }) })
  // Asking for a height makes the editor scroll and draw immediately.
  view.elementAtHeight(0)
  view.scrollDOM.scrollTop += topOf(view, offset) - top
}

function topOf(view: EditorView, offset: number): number {
  const letter = view.coordsAtPos(offset, 1)
  return (letter?.top ?? 0) - view.scrollDOM.getBoundingClientRect().top
}
