import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { putsNoteOnFendles } from '@fendles/core/wire/putsNoteOnFendles'
import type { LibraryReader } from '../database/port'
import { STORED_OP_COLUMNS_SQL, type StoredOp } from '../schema/uploadQueue'
import { readStoredOp } from './storedOp'

type RefusedFiling = {
  noteId: NoteId
  added: FendleId[]
  removed: FendleId[]
}

/**
 * The fendles that a refused change would have added to a note or removed from it. Null if it was another kind of
 * change, or the refusal is no longer stored.
 */
export async function readRefusedFiling(
  db: LibraryReader,
  opId: string,
): Promise<RefusedFiling | null> {
  const sql = Sql`SELECT ${STORED_OP_COLUMNS_SQL} FROM refused_writes WHERE op_id = ?`
  const stored = await db.get<StoredOp>(sql, [opId])
  const op = stored && readStoredOp(stored)
  if (!op || !putsNoteOnFendles(op)) return null
  const noteId = op.entityId
  if (op.entity === 'item_category') return { noteId, added: [op.payload.categoryId], removed: [] }
  const { oldValue, newValue } = op.payload
  return {
    noteId,
    added: newValue.filter((id) => !oldValue.includes(id)),
    removed: oldValue.filter((id) => !newValue.includes(id)),
  }
}
