import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { Awareness } from 'y-protocols/awareness'

/** The words that an editor is given: a saved note's, or a draft's. */
export type NoteText = Pick<OpenNoteText, 'noteId' | 'doc' | 'subscribe' | 'flushLocal'> & {
  getSnapshot(): { status: { editable: boolean } }
  /** Who else is in the note; a draft has nobody. */
  readonly awareness?: Awareness | null
}

/** The two texts of a note's document. */
export type TextName = 'body' | 'title'
