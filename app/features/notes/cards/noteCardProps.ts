import type { NoteId } from '@fendles/core/ids/recordId'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

/** Cards read all other data themselves. */
export type NoteCardProps = {
  noteId: NoteId
  /** The note's text as Markdown. Ranges are offsets into this text. */
  noteContent: string
  onShowInNote(at: CharRange): void
}
