import type { NoteId } from '@fendles/core/ids/recordId'
import { noteAnchors } from '@fendles/core/librarian/noteAnchors'
import type { Because } from '../acts/proposedAct'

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
  const anchor = noteAnchors(content).find((one) => one.anchorId === anchorId)
  if (!anchor) return undefined
  return { noteId, from: anchor.anchorStart, to: anchor.anchorEnd, hash: anchor.anchorHash }
}
