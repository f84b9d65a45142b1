import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { restoreNotes } from '../notes/deleteNotes'
import { rememberDeletions } from '../notes/rememberDeletions'
import type { WriteContext } from '../runWrite'
import { timeOfDelete } from '../things/deletedThings'
import { dropLink, writeLink } from '../things/thingLinks'
import { findLiveTask, liveSubtasks, liveTask } from './liveTask'
import { deleteTypedNotes, typedNotesOf } from './typedNotes'

export type TaskDeletion = {
  /** The task, followed by its subtasks, each with the notes it was on. */
  rows: { id: ThingId; parentId: string | null; noteIds: NoteId[] }[]
  /** Notes that were created only for the task and were deleted with it. */
  typedNoteIds: NoteId[]
  /** Whether the words of the task or a subtask are still in a note that the person sees. */
  staysInNote: boolean
}

/**
 * Deletes a task with its subtasks. Their text in notes stays, but a note that was created only for
 * the task is deleted, unless another occurrence of a repeating task still uses it.
 */
export async function deleteTask(ctx: WriteContext, taskId: ThingId): Promise<TaskDeletion> {
  const task = await liveTask(ctx.tx, taskId)
  const subtasks = await liveSubtasks(ctx.tx, taskId)
  const typedNotes = await typedNotesOf(ctx.tx, taskId)
  const clientUpdatedAt = await timeOfDelete(ctx, [taskId])
  const rows: TaskDeletion['rows'] = []
  for (const { id, parent_entity_id: parentId } of [...subtasks, task]) {
    const links = await ctx.tx.getAll<{ noteId: NoteId }>(
      Sql`SELECT item_id AS noteId FROM item_entities WHERE entity_id = ? AND deleted_at IS NULL
      ORDER BY item_id`,
      [id],
    )
    rows.push({ id, parentId, noteIds: links.map(({ noteId }) => noteId) })
  }
  // This also deletes the task if it was only in such a note. It is one operation, so the server keeps, deletes and
  // restores them together.
  const goneIds = rows.map(({ id }) => id)
  const typedNoteIds = await deleteTypedNotes(ctx, typedNotes, goneIds)
  await rememberDeletions(ctx, JSON.stringify(goneIds), clientUpdatedAt)
  for (const { id, noteIds } of rows) {
    if (!(await findLiveTask(ctx.tx, id))) continue
    const otherNoteIds = noteIds.filter((noteId) => !typedNoteIds.includes(noteId))
    for (const noteId of otherNoteIds) await dropLink(ctx, noteId, id)
    await ctx.update(things, id, { deleted_at: ctx.now, updated_at: ctx.now })
    const op = { entity: 'entity', entityId: id, op: 'delete', payload: {} } as const
    await ctx.queue(op, { clientUpdatedAt })
  }
  const neverShown = typedNotes.map(({ noteId }) => noteId)
  return {
    rows: [...rows.slice(-1), ...rows.slice(0, -1)],
    typedNoteIds,
    staysInNote: rows.some(({ noteIds }) => noteIds.some((id) => !neverShown.includes(id))),
  }
}

/**
 * Returns the number of restored tasks. A task whose notes have all been deleted isn't restored, nor are its
 * subtasks.
 */
export async function restoreTask(
  ctx: WriteContext,
  { rows, typedNoteIds }: TaskDeletion,
): Promise<number> {
  if (typedNoteIds.length > 0) await restoreNotes(ctx, typedNoteIds)
  const notRestored = new Set<string>()
  let count = 0
  for (const { id, parentId, noteIds } of rows) {
    const liveNoteIds = await liveNotesAmong(ctx.tx, noteIds)
    // A subtask that was never in a note is restored if its parent is.
    const lostItsNotes = noteIds.length > 0 && liveNoteIds.length === 0
    if (lostItsNotes || (parentId !== null && notRestored.has(parentId))) {
      notRestored.add(id)
      continue
    }
    // Restore the task even if it came back with its note. Its deletion may have to wait for ticks in other notes, and
    // then reaches the server after the note was restored there.
    if (!(await bringTaskBack(ctx, id))) continue
    for (const noteId of liveNoteIds) await writeLink(ctx, { noteId, thingId: id })
    count++
  }
  return count
}

async function bringTaskBack(ctx: WriteContext, id: ThingId): Promise<boolean> {
  if (!(await ctx.update(things, id, { deleted_at: null, updated_at: ctx.now }))) return false
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload: {} })
  return true
}

async function liveNotesAmong(tx: LibraryReader, ids: readonly string[]): Promise<NoteId[]> {
  const notes = await tx.getAll<{ id: NoteId }>(
    Sql`SELECT id FROM items WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}
    ORDER BY id`,
    [JSON.stringify(ids)],
  )
  return notes.map(({ id }) => id)
}
