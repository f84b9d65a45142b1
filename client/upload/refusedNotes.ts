import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader, LibraryTransaction } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { createsNoteSql, isRefusedNoteSql, payloadFieldSql } from '../schema/refusedNote'
import { STORED_OP_COLUMNS_SQL, type StoredOp } from '../schema/uploadQueue'
import { deleteNotes } from '../writes/notes/deleteNotes'
import type { WriteContext } from '../writes/runWrite'
import { readStoredOp } from './storedOp'

/**
 * A new note that the server refused. It stays in the library until the person removes it, because its text
 * exists nowhere else.
 */
export type RefusedNote = {
  id: NoteId
  title: string | null
  content: string
  reason: string | null
  refusedAt: string
}

export const REFUSED_NOTES_SQL = Sql`
  SELECT i.id, i.title, i.content, r.message AS reason, r.refused_at AS refusedAt
  FROM refused_writes r JOIN items i ON i.id = r.entity_id AND i.deleted_at IS NULL
  WHERE ${createsNoteSql(Sql`r`)} ORDER BY r.refused_at DESC, r.op_id DESC`

/** Does nothing if the note has been sent or deleted in the meantime. */
export async function sendRefusedNote(ctx: WriteContext, noteId: NoteId): Promise<void> {
  const isWaiting = Sql`SELECT 1 FROM (${REFUSED_NOTES_SQL}) WHERE id = ?`
  if (!(await ctx.tx.get(isWaiting, [noteId]))) return
  const refused = await refusedOpsAbout(ctx.tx, noteId)
  // Send the operations with new ids. For the old ids, the server would repeat its refusal.
  for (const op of refused.map(readStoredOp)) {
    await ctx.queue(op, { clientUpdatedAt: op.clientUpdatedAt })
  }
  await forgetRefusals(ctx.tx, refused)
  // Moves of the note to other fendles are also sent again, so they no longer count as failed.
  const failedMoves = Sql`DELETE FROM note_fendle_moves WHERE item_id = ? AND state = 'failed'`
  await ctx.tx.execute(failedMoves, [noteId])
}

const TABLES_OF_NOTES = [
  'item_categories',
  'item_entities',
  'note_text_docs',
  'note_text_updates',
  'note_fendle_moves',
  'files_to_send',
]

export async function removeRefusedNote(ctx: WriteContext, noteId: NoteId): Promise<void> {
  const isRefused = await ctx.tx.get(Sql`SELECT 1 WHERE ${isRefusedNoteSql(Sql`?`)}`, [noteId])
  if (!isRefused) {
    // The note was sent while the person was being asked, so the server also has to delete it.
    await deleteNotes(ctx, [noteId])
    return
  }
  await forgetRefusals(ctx.tx, await refusedOpsAbout(ctx.tx, noteId))
  // The server may have accepted the tasks in the note, although it refused the note.
  for (const taskId of await tasksOnlyIn(ctx.tx, noteId)) {
    await ctx.update(things, taskId, { deleted_at: ctx.now, updated_at: ctx.now })
    await ctx.queue({ entity: 'entity', entityId: taskId, op: 'delete', payload: {} })
  }
  // Use a bulk write, which doesn't mark the rows for upload, because the server never had this note.
  await ctx.bulk(async () => {
    await ctx.remove(notes, noteId)
    for (const table of TABLES_OF_NOTES) {
      await ctx.tx.execute(Sql`DELETE FROM ${quoteIdent(table)} WHERE item_id = ?`, [noteId])
    }
  })
}

async function tasksOnlyIn(tx: LibraryReader, noteId: NoteId): Promise<ThingId[]> {
  const tasks = await tx.getAll<{ id: ThingId }>(
    Sql`SELECT e.id FROM item_entities l JOIN entities e ON e.id = l.entity_id
    WHERE l.item_id = ?1 AND e.kind = 'task' AND e.deleted_at IS NULL AND NOT EXISTS (
      SELECT 1 FROM item_entities o
      WHERE o.entity_id = e.id AND o.item_id != ?1 AND o.deleted_at IS NULL)`,
    [noteId],
  )
  return tasks.map(({ id }) => id)
}

function refusedOpsAbout(tx: LibraryReader, noteId: NoteId): Promise<StoredOp[]> {
  return tx.getAll(
    Sql`SELECT ${STORED_OP_COLUMNS_SQL} FROM refused_writes r
    WHERE r.entity_id = ?1 OR ${payloadFieldSql(Sql`r`, 'itemId')} = ?1 ORDER BY op_id`,
    [noteId],
  )
}

async function forgetRefusals(tx: LibraryTransaction, ops: StoredOp[]): Promise<void> {
  await tx.execute(Sql`DELETE FROM refused_writes WHERE op_id IN ${JSON_LIST_SQL}`, [
    JSON.stringify(ops.map(({ opId }) => opId)),
  ])
}
