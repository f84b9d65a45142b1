import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { WriteContext } from '../runWrite'
import { readNoteText } from './changeWholeNote'

/** The person agrees with the fendles that the server has guessed for a note. */
export function confirmNoteFendles(ctx: WriteContext, noteId: NoteId): Promise<void> {
  return answerGuess(ctx, noteId, 'confirm')
}

/** The person doesn't want to be asked about this note's fendles. */
export function skipNoteConfirm(ctx: WriteContext, noteId: NoteId): Promise<void> {
  return answerGuess(ctx, noteId, 'skip_confirm')
}

async function answerGuess(
  ctx: WriteContext,
  noteId: NoteId,
  field: 'confirm' | 'skip_confirm',
): Promise<void> {
  const itemContent = await readNoteText(ctx.tx, noteId)
  const isConfirmed = field === 'confirm'
  await ctx.update(notes, noteId, {
    // "corrected" means that the person has decided, even if they changed nothing.
    classification_status: isConfirmed ? 'corrected' : 'classified',
    classification_is_guess: isConfirmed ? false : undefined,
    updated_at: ctx.now,
  })
  const payload = { itemId: noteId, itemContent, field, oldValue: null, newValue: null }
  await ctx.queue({ entity: 'correction', entityId: noteId, op: 'upsert', payload })
}
