import type { NoteId } from '@fendles/core/ids/recordId'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { liveNoteText } from '../note-document/liveNoteText'
import { setNotesStatus } from '../notes/setNotesStatus'
import type { WriteContext } from '../runWrite'

/** Ticks or unticks a note that is part of another note. */
export async function setSubNoteDone(
  ctx: WriteContext,
  noteId: NoteId,
  { done }: { done: boolean },
): Promise<void> {
  if ((await liveNoteText(ctx.tx, noteId)) === null) {
    throw new WriteContractError(`Cannot tick a note that is not on this device (${noteId}).`)
  }
  await setNotesStatus(ctx, [noteId], done ? 'done' : 'open')
}
