import type { NoteId } from '@fendles/core/ids/recordId'
import { changeNoteText } from '../note-document/changeNoteText'
import type { WriteContext } from '../runWrite'
import { changeWholeNote, readNoteText } from './changeWholeNote'
import { acceptKeepOffer, reopenKeepOffer } from './keepOffers'

type Addition = { noteId: NoteId; offerId?: string; before: string; after: string }

/** `offerId` is set if the server had offered to add the text. */
export async function addToNote(
  ctx: WriteContext,
  { noteId, offerId, text }: { noteId: NoteId; offerId?: string; text: string },
): Promise<Addition> {
  const before = await readNoteText(ctx.tx, noteId)
  const after = withTextAtEnd(before, text)
  await changeNoteText(ctx, { noteId, content: after, base: before })
  if (offerId) await acceptKeepOffer(ctx, offerId)
  return { noteId, offerId, before, after }
}

/** Fails if the note has changed since. */
export async function undoAddToNote(
  ctx: WriteContext,
  { noteId, offerId, before, after }: Addition,
): Promise<void> {
  await changeWholeNote(ctx, { noteId, before: after, after: before })
  if (offerId) await reopenKeepOffer(ctx, offerId)
}

/** Adds text as a paragraph of its own. */
export function withTextAtEnd(text: string, addition: string): string {
  const added = addition.trim()
  if (added === '' || text.trim() === '') return text + added
  const lineBreaks = /\n{0,2}$/.exec(text)?.[0].length ?? 0
  return text + '\n'.repeat(2 - lineBreaks) + added
}
