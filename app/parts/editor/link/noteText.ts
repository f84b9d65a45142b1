import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { Awareness } from 'y-protocols/awareness'

/** The text to edit, of a saved note or a draft. */
export type NoteText = Pick<OpenNoteText, 'noteId' | 'doc' | 'subscribe' | 'flushLocal'> & {
  getSnapshot(): { status: { editable: boolean } }
  /** The people in the note. Missing for a draft. */
  readonly awareness?: Awareness | null
}

export type TextName = 'body' | 'title'
