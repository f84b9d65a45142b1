import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

/** What every card under a note gets. It reads the rest by itself. */
export type NoteCardProps = {
  noteId: NoteId
  /** The note's words, as Markdown. Places in them are offsets into this text. */
  noteContent: string
  /** Brings a place of the words into view; null where they can't be shown. */
  onShowInNote: ((at: CharRange) => void) | null
}
