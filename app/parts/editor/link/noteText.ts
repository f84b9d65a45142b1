import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { Awareness } from 'y-protocols/awareness'

/** The text to edit, of a saved note or a draft. */
export type NoteText = Pick<OpenNoteText, 'noteId' | 'doc' | 'subscribe' | 'flushLocal'> & {
  getSnapshot(): { status: { editable: boolean } }
  /** The other people in the note. A draft has none. */
  readonly awareness?: Awareness | null
}

export type TextName = 'body' | 'title'
