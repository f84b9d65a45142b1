import type { NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { LibraryReader } from '../../database/port'
import { changeNoteText } from '../note-document/changeNoteText'
import { replaceOlderTextInRow } from '../note-document/documentWrites'
import { liveNoteText } from '../note-document/liveNoteText'
import type { WriteContext } from '../runWrite'
import { ChangedSinceError } from './notePageRuleError'
import { NoteMissingError } from './requestNoteFiling'

/** To undo the change, swap `before` and `after`. */
type WholeNoteChange = { noteId: NoteId; before: string; after: string }

/** Fails if the note's text is no longer `before`, so that newer text isn't overwritten. */
export async function changeWholeNote(
  ctx: WriteContext,
  { noteId, before, after }: WholeNoteChange,
): Promise<void> {
  await replaceOlderTextInRow(ctx, noteId)
  const current = await readNoteText(ctx.tx, noteId)
  if (!isSameText(current, before)) throw new ChangedSinceError()
  await changeNoteText(ctx, { noteId, content: after, base: current })
}

export async function readNoteText(db: LibraryReader, noteId: NoteId): Promise<string> {
  const text = await liveNoteText(db, noteId)
  if (text === null) throw new NoteMissingError()
  return text
}

/** Whether two texts differ only in white space, which can change while someone is typing. */
export function isSameText(one: string, other: string): boolean {
  return collapseWhitespace(one) === collapseWhitespace(other)
}
