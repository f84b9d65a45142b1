import type { OpenNoteText } from '@fendles/client/note-text/noteTexts'
import type { Awareness } from 'y-protocols/awareness'

/** The text of a saved note or a draft. */
export type NoteText = Pick<OpenNoteText, 'noteId' | 'doc' | 'subscribe' | 'flushLocal'> & {
  getSnapshot(): { status: { editable: boolean } }
  /** The people who have the note open. Missing for a draft. */
  readonly awareness?: Awareness | null
}
