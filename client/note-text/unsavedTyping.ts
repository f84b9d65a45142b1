import type { NoteId } from '@fendles/core/ids/recordId'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import type { LibraryDatabase } from '../database/port'
import { backUpNoteTyping } from './noteTypingBackup'

/** Typing in an open note that the database doesn't have yet. Keeps the note's typing backup up to date. */
export function createUnsavedTyping(db: LibraryDatabase, noteId: NoteId) {
  let typed: Uint8Array[] = []
  /** Typing that the database is saving now. */
  let saving: Uint8Array[] = []

  const backUp = () => backUpNoteTyping(db, noteId, [...saving, ...typed])

  return {
    /** Whether the person has typed something since the last call of `startSaving`. */
    hasNew: () => typed.length > 0,

    add(update: Uint8Array): void {
      typed.push(update)
      backUp()
    },

    /** Returns everything new as one update. Call `saved` or `notSaved` afterwards. */
    startSaving(): Uint8Array {
      saving = typed
      typed = []
      return mergeUpdates(saving)
    },

    saved(): void {
      saving = []
      backUp()
    },

    notSaved(): void {
      typed = [...saving, ...typed]
      saving = []
    },
  }
}
