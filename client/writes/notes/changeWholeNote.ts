import type { NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { LibraryReader } from '../../database/port'
import { changeNoteText } from '../note-document/changeNoteText'
import { liveNoteText } from '../note-document/liveNoteText'
import type { WriteContext } from '../runWrite'
import { ChangedSinceError } from './notePageRuleError'
import { NoteMissingError } from './requestNoteFiling'

/** A change of a whole note. Turned around it is its own undo. */
type WholeNoteChange = { noteId: NoteId; before: string; after: string }

/** Refuses when the note has changed since `before`, rather than take newer words along. */
export async function changeWholeNote(
  ctx: WriteContext,
  { noteId, before, after }: WholeNoteChange,
): Promise<void> {
  const now = await readNoteText(ctx.tx, noteId)
  if (!readsTheSame(now, before)) throw new ChangedSinceError()
  await changeNoteText(ctx, { noteId, content: after, base: now })
}

export async function readNoteText(db: LibraryReader, noteId: NoteId): Promise<string> {
  const text = await liveNoteText(db, noteId)
  if (text === null) throw new NoteMissingError()
  return text
}

/**
 * Whether only white space was changed, which comes and goes while somebody writes. A way back is offered
 * as long as this holds, and taken.
 */
export function readsTheSame(one: string, other: string): boolean {
  return collapseWhitespace(one) === collapseWhitespace(other)
}
