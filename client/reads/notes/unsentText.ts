import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../makeRead'

/** Whether the server lacks text of these notes. */
export async function hasUnsentText(
  db: LibraryReader,
  noteIds: readonly NoteId[],
): Promise<boolean> {
  const sql = Sql`SELECT 1 FROM note_text_updates WHERE item_id IN ${JSON_LIST_SQL} LIMIT 1`
  return (await db.get(sql, [JSON.stringify(noteIds)])) !== null
}
