import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

/** The props of every card. Cards read all other data themselves. */
export type NoteCardProps = {
  noteId: NoteId
  /** The note's text as Markdown. Ranges are offsets into this text. */
  noteContent: string
  /** Scrolls a range of the text into view. */
  onShowInNote(at: CharRange): void
}
