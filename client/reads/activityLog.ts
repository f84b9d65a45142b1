import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryDatabase, LibraryReader } from '../database/port'

const MAX_ACTIVITY_LOG_ROWS = 20

/** Something that the person did on this device, such as saving a note. */
type Activity = {
  id: string
  kind: string
  label: string
  noteId: NoteId | null
  resultCount: number | null
  createdAt: string
}

type NewActivity = Pick<Activity, 'kind' | 'label'> &
  Partial<Pick<Activity, 'noteId' | 'resultCount'>>

// Entries are sorted by `rowid`, not `created_at`, because the device's clock can be wrong.

/** Stored only on this device, so no operation is queued. */
export async function recordActivity(db: LibraryDatabase, activity: NewActivity): Promise<void> {
  const { kind, label, noteId = null, resultCount = null } = activity
  const now = isoNow()
  await db.writeTransaction(async (tx) => {
    await tx.execute(
      Sql`INSERT INTO activity_log (id, kind, label, item_id, result_count, created_at)
      VALUES (?, ?, ?, ?, ?, ?)`,
      [newId(), kind, label, noteId, resultCount, now],
    )
    await tx.execute(
      Sql`DELETE FROM activity_log WHERE id NOT IN
        (SELECT id FROM activity_log ORDER BY rowid DESC LIMIT ?)`,
      [MAX_ACTIVITY_LOG_ROWS],
    )
  })
}

export function readRecentActivity(
  db: LibraryReader,
  limit = MAX_ACTIVITY_LOG_ROWS,
): Promise<Activity[]> {
  return db.getAll(
    Sql`SELECT id, kind, label, item_id AS noteId, result_count AS resultCount,
      created_at AS createdAt
    FROM activity_log ORDER BY rowid DESC LIMIT ?`,
    [limit],
  )
}
