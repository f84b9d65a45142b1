import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

type ImportedNotes = {
  hasArrived: number
  /** Whether any of the notes still waits to be filed. */
  isBeingFiled: number
}

export function importedNotesRead(importId: string): Read<ImportedNotes> {
  return makeRead(
    Sql`SELECT
      EXISTS (SELECT 1 FROM items WHERE import_id = ? AND deleted_at IS NULL) AS hasArrived,
      EXISTS (SELECT 1 FROM items WHERE import_id = ? AND deleted_at IS NULL
        AND classification_status IN ('pending', 'processing')) AS isBeingFiled`,
    [importId, importId],
  )
}
