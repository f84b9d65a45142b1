import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

/** Returns a row if any note of this import still waits to be filed. */
export function importedNoteBeingFiledRead(importId: string): Read<{ noteId: NoteId }> {
  return makeRead(
    Sql`SELECT id AS noteId FROM items WHERE import_id = ? AND deleted_at IS NULL
      AND classification_status IN ('pending', 'processing') LIMIT 1`,
    [importId],
  )
}
