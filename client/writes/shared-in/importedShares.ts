import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'

// A share is something that another app has sent to this one. It can arrive twice, for example after a double press, so
// the device remembers which note it went into.

const PREFIX = 'share-taken-in:'

type ImportedShare = {
  noteId: NoteId
  /** If false, the note may still be the draft that the person hasn't saved yet. */
  isSaved: boolean
}

/** Null if the share is unknown, or its note was deleted since. */
export async function readImportedShare(
  db: LibraryReader,
  shareKey: string,
): Promise<ImportedShare | null> {
  const stored = await readLibraryFact(db, PREFIX + shareKey)
  if (stored === null) return null
  const noteId = idFrom<NoteId>(stored)
  const sql = Sql`SELECT deleted_at AS deletedAt FROM items WHERE id = ?`
  const note = await db.get<{ deletedAt: string | null }>(sql, [noteId])
  return note?.deletedAt ? null : { noteId, isSaved: note !== null }
}

export async function rememberShare(
  { tx }: WriteContext,
  { shareKey, noteId }: { shareKey: string; noteId: NoteId },
): Promise<void> {
  await writeLibraryFact(tx, PREFIX + shareKey, noteId)
}
