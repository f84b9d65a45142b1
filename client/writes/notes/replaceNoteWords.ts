import type { LibraryReader } from '../../database/port'
import { changeNoteWords } from '../note-document/changeNoteWords'
import type { WriteContext } from '../runWrite'
import { ChangedSinceError } from './notePageRuleError'
import { NoteMissingError } from './requestNoteFiling'

/** A change of a whole note. Turned around it is its own undo. */
type NewNoteWords = { noteId: string; before: string; after: string }

/** Refuses when the note has changed since `before`, rather than take newer words along. */
export async function replaceNoteWords(
  ctx: WriteContext,
  { noteId, before, after }: NewNoteWords,
): Promise<void> {
  const now = await readNoteWords(ctx.tx, noteId)
  if (!readsTheSame(now, before)) throw new ChangedSinceError()
  await changeNoteWords(ctx, { noteId, content: after, base: now })
}

export async function readNoteWords(db: LibraryReader, noteId: string): Promise<string> {
  const sql = 'SELECT content FROM items WHERE id = ? AND deleted_at IS NULL'
  const note = await db.get<{ content: string }>(sql, [noteId])
  if (note) return note.content
  throw new NoteMissingError()
}

/** Spaces at the ends of lines come and go by themselves while somebody writes. */
function readsTheSame(one: string, other: string): boolean {
  const shown = (text: string) => text.replace(/[ \t]+$/gm, '').trim()
  return shown(one) === shown(other)
}
