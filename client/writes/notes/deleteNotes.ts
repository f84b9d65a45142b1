import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { DELETED_WITH_NOTES, NOTE_IDS_SQL } from './deletedWithNotes'
import { moveAfterDeletion } from './moveAfterDeletion'
import { forgetDeletions, rememberDeletions } from './rememberDeletions'

/** `subNoteCount` doesn't include sub-notes that were selected themselves. */
export type DeletedNote = { noteId: NoteId; subNoteCount: number }

/**
 * Deletes notes with their subnotes, everything that belongs to them, and tasks that are only on them. Returns
 * the notes that weren't already deleted.
 */
export async function deleteNotes(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
): Promise<DeletedNote[]> {
  const { tx, now } = ctx
  const isPartSql = Sql`part.deleted_at IS NULL AND part.id NOT IN ${NOTE_IDS_SQL}`
  const deleted = await tx.getAll<DeletedNote>(
    Sql`SELECT id AS noteId, (
      WITH RECURSIVE found(id) AS (
        SELECT id FROM items part WHERE parent_item_id = note.id AND ${isPartSql}
        UNION SELECT part.id FROM found JOIN items part ON parent_item_id = found.id AND ${isPartSql})
      SELECT count(*) FROM found) AS subNoteCount
    FROM items note WHERE deleted_at IS NULL AND id IN ${NOTE_IDS_SQL}`,
    [JSON.stringify(noteIds)],
  )
  const ids = deleted.map(({ noteId }) => noteId)
  const idsWithSubnotes = await withOthers(tx, ids, LIVE_SUBNOTES_SQL)
  // Later than every change that this device shows. If its clock is slow or was set back, the server would otherwise
  // consider the text or a change of a task newer and keep the note.
  const latest = await tx.get<{ time: string | null }>(
    Sql`SELECT max(time) AS time FROM (
      SELECT max(client_updated_at) AS time FROM items WHERE id IN ${NOTE_IDS_SQL}
      UNION ALL SELECT max(updated_at) FROM entities WHERE kind = 'task'
      UNION ALL SELECT max(client_updated_at) FROM ${QUEUED_OPS_SQL} WHERE client_updated_at > ?2)`,
    [idsWithSubnotes, now],
  )
  const clientUpdatedAt = laterRowTime(now, latest?.time)
  await rememberDeletions(ctx, idsWithSubnotes)
  for (const { table, goes } of DELETED_WITH_NOTES) {
    await tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = ?2, updated_at = ?2
        WHERE deleted_at IS NULL AND (${goes})`,
      [idsWithSubnotes, now],
    )
  }
  await ctx.queueMany(
    ids.map((entityId) => ({ entity: 'item', entityId, op: 'delete', payload: {} })),
    { clientUpdatedAt },
  )
  await moveAfterDeletion(ctx, idsWithSubnotes)
  return deleted
}

/**
 * Restores notes with everything that was deleted with them, and returns their ids. Skips notes that aren't deleted.
 * Notes that are no longer on this device are restored by the server.
 */
export async function restoreNotes(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
): Promise<string[]> {
  const { tx, now } = ctx
  const live = await tx.getAll<{ id: string }>(
    Sql`SELECT id FROM items WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
  const liveIds = new Set(live.map(({ id }) => id))
  const restored = noteIds.filter((id) => !liveIds.has(id))
  const idsWithSubnotes = await withOthers(tx, restored, RESTORED_WITH_NOTE_SQL)
  for (const { table, comesBack } of DELETED_WITH_NOTES.toReversed()) {
    await tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = NULL, updated_at = ?2
        WHERE deleted_at IS NOT NULL AND (${comesBack})`,
      [idsWithSubnotes, now],
    )
  }
  await forgetDeletions(ctx, idsWithSubnotes)
  await ctx.queueMany(
    restored.map((entityId) => ({ entity: 'item', entityId, op: 'upsert', payload: {} })),
  )
  return restored
}

const FOUND_NOTE_SQL = Sql`found JOIN items note ON note.id = found.id`

const LIVE_SUBNOTES_SQL = Sql`SELECT part.id FROM ${FOUND_NOTE_SQL}
  JOIN items part ON part.parent_item_id = note.id AND part.deleted_at IS NULL`

/** The subnotes that were deleted with a note. A subnote is only shown in its note, so that is restored too. */
const RESTORED_WITH_NOTE_SQL = Sql`SELECT part.id FROM ${FOUND_NOTE_SQL}
    JOIN items part ON part.parent_item_id = note.id AND part.deleted_at = note.deleted_at
  UNION SELECT whole.id FROM ${FOUND_NOTE_SQL}
    JOIN items whole ON whole.id = note.parent_item_id AND whole.deleted_at IS NOT NULL`

/** Adds other notes, and those found from them in turn. Returns the ids as a JSON list. */
async function withOthers(
  tx: LibraryTransaction,
  noteIds: readonly NoteId[],
  othersSql: Sql,
): Promise<string> {
  const row = await tx.get<{ ids: string }>(
    Sql`WITH RECURSIVE found(id) AS (SELECT value FROM json_each(?) UNION ${othersSql})
    SELECT json_group_array(id) AS ids FROM found`,
    [JSON.stringify(noteIds)],
  )
  return row?.ids ?? '[]'
}
