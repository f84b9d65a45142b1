import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from './makeRead'

/** One of the notes that an import brought in and that still wait for their fendle. */
export function importedNoteToFileRead(importId: string): Read<{ noteId: NoteId }> {
  return makeRead(
    Sql`SELECT id AS noteId FROM items WHERE import_id = ? AND deleted_at IS NULL
      AND classification_status IN ('pending', 'processing') LIMIT 1`,
    [importId],
  )
}
