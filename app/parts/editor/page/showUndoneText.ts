import type { EditorView } from '@codemirror/view'
import { ySyncFacet } from 'y-codemirror.next'
import * as Y from 'yjs'
import { isCaretInSight, scrollToCaret } from './caretInSight'
import { isOutsideText } from './isOutsideText'
import { CARET_BEFORE } from './noteHistories'
import { offsetOf } from './notePlaces'

type UndoEvent = {
  stackItem: { meta: Map<unknown, unknown> }
  changedParentTypes: ReadonlyMap<unknown, unknown>
}

/**
 * Shows a few lines above and below the text that an undo restores, because it may be far from where the person was.
 */
const SCROLL_MARGIN = 72

/** Shows the text that an undo or redo has changed. Returns a function that ends this. */
export function showUndoneText(view: EditorView, undo: Y.UndoManager): () => void {
  /** After a change in a table cell, forgets the caret in the note's text. Undo would scroll to it. */
  const onStep = ({ stackItem }: UndoEvent) => {
    if (document.activeElement?.closest('td, th')) stackItem.meta.clear()
  }
  const onUndo = ({ changedParentTypes, stackItem }: UndoEvent) => {
    const isInText = changedParentTypes.has(view.state.facet(ySyncFacet).ytext)
    if (!isInText || isOutsideText(view)) return
    // The editor itself only knows the carets of steps that were made since the note was opened.
    const caret = stackItem.meta.get(CARET_BEFORE)
    const at = caret instanceof Y.RelativePosition ? offsetOf(view, caret) : undefined
    if (at !== undefined) view.dispatch({ selection: { anchor: at } })
    // The editor only scrolls until the caret is at the very edge.
    if (!isCaretInSight(view)) scrollToCaret(view, { yMargin: SCROLL_MARGIN })
  }
  undo.on('stack-item-added', onStep)
  undo.on('stack-item-popped', onUndo)
  return () => {
    undo.off('stack-item-added', onStep)
    undo.off('stack-item-popped', onUndo)
  }
}
