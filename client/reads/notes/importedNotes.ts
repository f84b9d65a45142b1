import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

/** Whether any of the notes still waits to be filed. */
export function importedNotesRead(importId: string): Read<{ isBeingFiled: number }> {
  return makeRead(
    Sql`SELECT EXISTS (SELECT 1 FROM items WHERE import_id = ? AND deleted_at IS NULL
      AND classification_status IN ('pending', 'processing')) AS isBeingFiled`,
    [importId],
  )
}
