import { missingUpdate } from '@fendles/core/note-document/missingUpdate'
import { YRange } from 'y-codemirror.next'
import * as Y from 'yjs'
import { dropRestored } from './dropRestored'
import { findRestored } from './findRestored'
import { tidyUndoneText } from './tidyUndoneText'

/** Marks changes that undo skips, such as those by others. They aren't sent back to the app. */
export const FROM_OTHERS = 'others'
/** Marks changes that the app made for the person, which they can undo. */
export const FROM_APP = 'app'

/** The key of the place where the caret was before a step, in steps that were made before the note was closed. */
export const CARET_BEFORE = 'caret'

/** A note's document, with the steps for "Undo". They only work together. */
export type NoteHistory = { document: Y.Doc; undo: Y.UndoManager }

/**
 * Forget the notes that were closed first if all closed notes together have more letters than this. Deleted letters
 * count too, because "Undo" needs them.
 */
const MAX_LETTERS = 5_000_000
/** The same for the number of notes, because each needs some memory of its own. */
const MAX_NOTES = 100

/** Keeps the histories of closed notes until the app closes, so that a slip can still be undone in a note opened again. */
export function createNoteHistories() {
  const closed = new Map<string, NoteHistory>()

  function forget(noteId: string): void {
    closed.get(noteId)?.document.destroy()
    closed.delete(noteId)
  }

  return {
    /** `state` is the note's document in the app. */
    open(noteId: string, state: Uint8Array): NoteHistory {
      const history = closed.get(noteId)
      if (history && containsAll(history.document, state)) {
        closed.delete(noteId)
        return history
      }
      forget(noteId)
      // A fixed name, because generating one is slow and updates don't contain it.
      const document = new Y.Doc({ guid: 'note' })
      Y.applyUpdate(document, state, FROM_OTHERS)
      const body = document.getText('body')
      const texts = [body, document.getText('title')]
      const undo = new Y.UndoManager(texts, { trackedOrigins: new Set([FROM_APP]) })
      dropRestored(body, undo, FROM_OTHERS)
      findRestored(undo)
      tidyUndoneText(document, FROM_OTHERS)
      return { document, undo }
    },

    keep(noteId: string, history: NoteHistory): void {
      forget(noteId)
      closed.set(noteId, history)
      history.undo.stopCapturing()
      const steps = [...history.undo.undoStack, ...history.undo.redoStack]
      if (steps.length === 0) forget(noteId)
      for (const { meta } of steps) keepOnlyCaret(meta)
      for (const oldest of closed.keys()) {
        const letters = [...closed.values()].reduce((sum, { document }) => sum + size(document), 0)
        if (closed.size <= MAX_NOTES && letters <= MAX_LETTERS) break
        forget(oldest)
      }
    },
  }
}

/**
 * The editor stores the selection before each step under a key that refers to the editor itself, which would stay in
 * memory after it was closed.
 */
function keepOnlyCaret(meta: Map<unknown, unknown>): void {
  const [selection] = meta.values()
  meta.clear()
  if (selection instanceof YRange) meta.set(CARET_BEFORE, selection.yhead)
}

/**
 * Brings a closed note up to date. Returns false if the app has replaced the document since, for example to remove text
 * that can't be sent. The old document would bring that text back.
 */
function containsAll(document: Y.Doc, state: Uint8Array): boolean {
  Y.applyUpdate(document, state, FROM_OTHERS)
  const stateVector = Y.encodeStateVectorFromUpdate(state)
  return missingUpdate(document, { stateVector, update: state }) === null
}

/** The number of letters that were ever written in a note. */
function size(document: Y.Doc): number {
  const written = Y.decodeStateVector(Y.encodeStateVector(document))
  return [...written.values()].reduce((sum, count) => sum + count, 0)
}
