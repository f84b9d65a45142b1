import { changeNoteWords } from '../note-document/changeNoteWords'
import type { WriteContext } from '../runWrite'
import { acceptKeepOffer, reopenKeepOffer } from './keepOffers'
import { readNoteWords, replaceNoteWords } from './replaceNoteWords'

/** What came into a note, for its undo. */
export type Addition = { noteId: string; offerId?: string; before: string; after: string }

/** Writes words at a note's end, after an empty line, and accepts the offer that they are from. */
export async function addToNote(
  ctx: WriteContext,
  { noteId, offerId, words }: { noteId: string; offerId?: string; words: string },
): Promise<Addition> {
  const before = await readNoteWords(ctx.tx, noteId)
  const after = withWordsAtEnd(before, words)
  await changeNoteWords(ctx, { noteId, content: after, base: before })
  if (offerId) await acceptKeepOffer(ctx, offerId)
  return { noteId, offerId, before, after }
}

/** Refuses when the note has changed since. */
export async function undoAddToNote(
  ctx: WriteContext,
  { noteId, offerId, before, after }: Addition,
): Promise<void> {
  await replaceNoteWords(ctx, { noteId, before: after, after: before })
  if (offerId) await reopenKeepOffer(ctx, offerId)
}

/** With an empty line between. */
export function withWordsAtEnd(text: string, words: string): string {
  const added = words.trim()
  if (added === '' || text.trim() === '') return text + added
  const lineBreaks = /\n{0,2}$/.exec(text)?.[0].length ?? 0
  return text + '\n'.repeat(2 - lineBreaks) + added
}
