import type { NoteId } from '@fendles/core/ids/recordId'
import { noteAnchors } from '@fendles/core/librarian/noteAnchors'
import { cutText } from '@fendles/core/values/cutText'
import type { Because } from '../acts/proposedAct'

/** Models read less than this of each note. Reading a whole book would block the server. */
const MAX_READ_LENGTH = 5000

/** Puts an id before each sentence, so that a model can refer to it: "[p2s0] …". */
export function markSentences(text: string): string {
  return noteAnchors(text)
    .map(({ anchorId, anchorText }) => `[${anchorId}] ${anchorText}`)
    .join('\n')
}

/** Where the note contains the sentence that a model gave as its reason. */
export function becauseOf(
  { id: noteId, content }: { id: NoteId; content: string },
  anchorId: string | null,
): Because | undefined {
  const anchor = noteAnchors(cutText(content, MAX_READ_LENGTH)).find(
    (one) => one.anchorId === anchorId,
  )
  if (!anchor) return undefined
  return { noteId, from: anchor.anchorStart, to: anchor.anchorEnd, hash: anchor.anchorHash }
}
