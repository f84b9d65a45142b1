import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import type { LibraryReader } from '../../database/port'
import { makeRead, type Read } from '../makeRead'

const MAX_UNDO_DAYS = 30

const OPEN_RECEIPTS_SQL = Sql`FROM fendle_delete_receipts r
  JOIN categories c ON c.id = r.category_id AND c.deleted_at IS NOT NULL
  WHERE julianday(r.created_at) > julianday('now') - ${MAX_UNDO_DAYS}`

export type DeletedFendle = { id: FendleId; name: string; icon: string | null; deletedAt: string }

/** Fendles deleted on this device that can be restored, latest deletion first. */
export function deletedFendlesRead(): Read<DeletedFendle> {
  return makeRead(
    Sql`SELECT c.id, c.name, c.icon, max(r.created_at) AS deletedAt ${OPEN_RECEIPTS_SQL}
    GROUP BY c.id ORDER BY deletedAt DESC, c.id`,
  )
}

/** The name of a fendle that was deleted on any device. */
export function deletedFendleRead(fendleId: FendleId): Read<{ name: string }> {
  return makeRead(Sql`SELECT name FROM categories WHERE id = ? AND deleted_at IS NOT NULL`, [
    fendleId,
  ])
}

type FendleDelete = {
  /** The last of the operations that report the deletion to the server. */
  opId: string
  firstOpId: string
  /** Whether the server may already know about the deletion. */
  isSent: boolean
  restore: RestoreFendleBody
}

export async function readFendleDelete(
  db: LibraryReader,
  fendleId: FendleId,
): Promise<FendleDelete | null> {
  const row = await db.get<{ opId: string; firstOpId: string; isSent: number; restore: string }>(
    Sql`SELECT r.op_id AS opId, r.first_op_id AS firstOpId, r.is_sent AS isSent, r.restore
    ${OPEN_RECEIPTS_SQL}
    AND r.category_id = ? ORDER BY r.created_at DESC, r.op_id DESC`,
    [fendleId],
  )
  return row && { ...row, isSent: row.isSent === 1, restore: JSON.parse(row.restore) }
}
