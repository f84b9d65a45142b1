import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

/** What the cards on a note receive. Each card reads all other data itself. */
export type NoteCardProps = {
  noteId: NoteId
  /** The note's text as Markdown. Ranges are offsets into this text. */
  noteContent: string
  onShowInNote(at: CharRange): void
}
