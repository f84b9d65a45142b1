import { isoNow, laterRowTime } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { NOTE_BELONGINGS } from '@fendles/core/schema/noteBelongings'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { RECENTLY_DELETED_DAYS } from '@fendles/core/wire/recentlyDeleted'
import type { LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { DELETED_HERE_PREFIX } from '../../schema/deletedHere'
import { QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { moveAfterDeletion } from './moveAfterDeletion'

/**
 * How long this device remembers that a note or task was deleted on it. This is a little longer than a note can be
 * restored.
 */
const REMEMBERED_DAYS = RECENTLY_DELETED_DAYS + 1

// Everything deleted together with a note gets exactly the same deletion time, here and on the server. Restoring the
// note on any device uses this time to find the rows to restore with it.

/** Whether a task has a link to a note or, if the task is deleted, whether such a link was deleted with it. */
const IS_IN_NOTE_SQL = Sql`EXISTS (SELECT 1 FROM item_entities its_link
  WHERE its_link.entity_id = entities.id AND its_link.deleted_at IS entities.deleted_at)`

const NOTE_IDS_SQL = Sql`(SELECT value FROM json_each(?1))`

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
  const setDeleted = Sql`deleted_at = ?2, updated_at = ?2`
  const change = (sql: Sql) => tx.execute(sql, [idsWithSubnotes, now])
  await change(
    Sql`UPDATE items SET ${setDeleted} WHERE id IN ${NOTE_IDS_SQL} AND deleted_at IS NULL`,
  )

  const isTask = Sql`EXISTS (SELECT 1 FROM entities t WHERE t.id = entity_id AND t.kind = 'task')`
  await change(Sql`UPDATE item_entities SET ${setDeleted}
    WHERE item_id IN ${NOTE_IDS_SQL} AND deleted_at IS NULL AND ${isTask}`)
  await change(Sql`UPDATE entities SET ${setDeleted} WHERE deleted_at IS NULL
    AND id IN (SELECT entity_id FROM item_entities
      WHERE item_id IN ${NOTE_IDS_SQL} AND deleted_at = ?2 AND ${isTask})
    AND NOT EXISTS (SELECT 1 FROM item_entities l JOIN items i ON i.id = l.item_id
      WHERE l.entity_id = entities.id AND l.deleted_at IS NULL AND i.deleted_at IS NULL)`)
  await change(Sql`UPDATE entities SET ${setDeleted} WHERE deleted_at IS NULL
    AND parent_entity_id IN (SELECT task.id FROM item_entities l JOIN entities task ON task.id = l.entity_id
      WHERE l.item_id IN ${NOTE_IDS_SQL} AND l.deleted_at = ?2 AND task.deleted_at = ?2)
    AND NOT ${IS_IN_NOTE_SQL}`)
  for (const { table, noteColumns } of NOTE_BELONGINGS) {
    const belongs = noteColumns.map((column) => Sql`${quoteIdent(column)} IN ${NOTE_IDS_SQL}`)
    await change(Sql`UPDATE ${quoteIdent(table.name)} SET ${setDeleted}
      WHERE deleted_at IS NULL AND (${joinSql(belongs, ' OR ')})`)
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
  const change = (sql: Sql) => tx.execute(sql, [idsWithSubnotes, now])
  const wasDeletedWith = (row: Sql, column: Sql) =>
    Sql`${row}.deleted_at = (SELECT i.deleted_at FROM items i WHERE i.id = ${row}.${column})`
  const setRestored = Sql`deleted_at = NULL, updated_at = ?2`
  await change(Sql`UPDATE entities SET ${setRestored}
    WHERE parent_entity_id IN (SELECT l.entity_id FROM item_entities l
      WHERE l.item_id IN ${NOTE_IDS_SQL} AND ${wasDeletedWith(Sql`l`, Sql`item_id`)})
    AND deleted_at = (SELECT task.deleted_at FROM entities task WHERE task.id = entities.parent_entity_id)
    AND NOT ${IS_IN_NOTE_SQL}`)
  // A task on several notes is deleted only with the last of them, but restored as soon as one of
  // them is restored.
  await change(Sql`UPDATE entities SET ${setRestored}
    WHERE kind = 'task' AND id IN (SELECT l.entity_id FROM item_entities l
      WHERE l.item_id IN ${NOTE_IDS_SQL} AND ${wasDeletedWith(Sql`l`, Sql`item_id`)})
    AND deleted_at IN (SELECT l.deleted_at FROM item_entities l
      WHERE l.entity_id = entities.id AND ${wasDeletedWith(Sql`l`, Sql`item_id`)})`)
  const links = { table: thingLinks, noteColumns: ['item_id'] }
  for (const { table, noteColumns } of [links, ...NOTE_BELONGINGS]) {
    const name = quoteIdent(table.name)
    const belongedWhenDeleted = noteColumns
      .map(quoteIdent)
      .map((column) => Sql`${column} IN ${NOTE_IDS_SQL} AND ${wasDeletedWith(name, column)}`)
    await change(
      Sql`UPDATE ${name} SET ${setRestored} WHERE ${joinSql(belongedWhenDeleted, ' OR ')}`,
    )
  }
  await change(
    Sql`UPDATE items SET ${setRestored} WHERE id IN ${NOTE_IDS_SQL} AND deleted_at IS NOT NULL`,
  )
  await tx.execute(
    Sql`DELETE FROM client_state
    WHERE name IN (SELECT ${quoteText(DELETED_HERE_PREFIX)} || value FROM json_each(?))`,
    [idsWithSubnotes],
  )
  await ctx.queueMany(
    restored.map((entityId) => ({ entity: 'item', entityId, op: 'upsert', payload: {} })),
  )
  return restored
}

/**
 * Remembers that these notes or tasks were deleted on this device, so that text typed in them before is deleted too. If
 * they were deleted on another device, such text restores them. `ids` is a JSON list.
 */
export async function rememberDeletions(
  { tx, now }: WriteContext,
  ids: string,
  deletedAt = now,
): Promise<void> {
  // Forget old deletions, except those of notes with unsent text, which would otherwise bring the notes back.
  const forgetBefore = isoNow(new Date(Date.parse(now) - REMEMBERED_DAYS * DAY_MS))
  await tx.execute(
    Sql`DELETE FROM client_state WHERE name GLOB ${quoteText(`${DELETED_HERE_PREFIX}*`)} AND value < ?
      AND substr(name, ${DELETED_HERE_PREFIX.length + 1}) NOT IN (SELECT item_id FROM note_text_updates)`,
    [forgetBefore],
  )
  await tx.execute(
    Sql`INSERT OR REPLACE INTO client_state (name, value)
    SELECT ${quoteText(DELETED_HERE_PREFIX)} || value, ?2 FROM json_each(?1)`,
    [ids, deletedAt],
  )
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
