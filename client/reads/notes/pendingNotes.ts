import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createsNoteSql, payloadFieldSql } from '../../schema/refusedNote'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { makeRead, type Read } from '../makeRead'

/** A new note that the server hasn't received or filed yet, or an older one that is waiting to be filed again. */
export type PendingNote = {
  noteId: NoteId
  at: 'queue' | 'refused' | 'server'
  status: string
  step: string | null
  createdAt: string
}

/** After 3 minutes, the app stops saying that a note is being filed. */
const RECENTLY_SQL = Sql`strftime('%Y-%m-%dT%H:%M:%fZ', 'now', '-3 minutes')`

/**
 * Sorted by `at`: "refused", "queue", "server". If a note has several rows, only the first counts.
 * CROSS JOIN stops SQLite from scanning all notes. The "+" stops SQLite from using the index on the
 * status, because thousands of old notes may be "pending" while AI is off. Queued operations get an
 * empty `code`, because `createsNoteSql` needs that column.
 */
export function pendingNotesRead(): Read<PendingNote> {
  return makeRead(Sql`
    WITH queued AS (
      SELECT *, NULL AS code FROM ${MAIN_OPS_SQL}),
    found AS (
      SELECT r.entity_id AS noteId, 'refused' AS at, 1 AS rank FROM refused_writes r
        WHERE ${createsNoteSql(Sql`r`)}
      UNION ALL SELECT q.entity_id, 'queue', 2 FROM queued q
        WHERE ${createsNoteSql(Sql`q`)} OR ${payloadFieldSql(Sql`q`, 'classifyAfterSave')}
      UNION ALL SELECT i.id, 'server', 3 FROM items i
        WHERE i.deleted_at IS NULL AND i.created_at > ${RECENTLY_SQL}
          AND +i.classification_status IN ('pending', 'processing'))
    SELECT noteId, at, i.classification_status AS status, i.processing_step AS step,
      i.created_at AS createdAt
    FROM found CROSS JOIN items i ON i.id = noteId AND i.deleted_at IS NULL ORDER BY rank`)
}
