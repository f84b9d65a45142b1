import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteStatus } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'

/** A note with its previous status, for undo. */
export type StatusChange = { noteId: NoteId; status: NoteStatus }

export async function setNotesStatus(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
  status: NoteStatus,
): Promise<StatusChange[]> {
  const before = await statusesOf(ctx, noteIds)
  const changed = before.filter((note) => note.status !== status)
  await ctx.tx.execute(
    Sql`UPDATE items SET status = ?1, updated_at = ?2
    WHERE id IN (SELECT value FROM json_each(?3))`,
    [status, ctx.now, JSON.stringify(changed.map(({ noteId }) => noteId))],
  )
  await ctx.queueMany(
    changed.map(({ noteId }) => ({
      entity: 'item',
      entityId: noteId,
      op: 'upsert',
      payload: { status },
    })),
  )
  return changed
}

/** Unarchiving skips notes that aren't archived, so that done notes stay done. */
export async function setNotesArchived(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
  isArchived: boolean,
): Promise<StatusChange[]> {
  if (isArchived) return setNotesStatus(ctx, noteIds, 'archived')
  const archived = (await statusesOf(ctx, noteIds)).filter(({ status }) => status === 'archived')
  return setNotesStatus(
    ctx,
    archived.map(({ noteId }) => noteId),
    'open',
  )
}

/** Skips notes whose status has changed again. */
export async function undoStatusChanges(
  ctx: WriteContext,
  { changes, changedTo }: { changes: readonly StatusChange[]; changedTo: NoteStatus },
): Promise<StatusChange[]> {
  const current = await statusesOf(
    ctx,
    changes.map(({ noteId }) => noteId),
  )
  const unchanged = new Set(
    current.flatMap((note) => (note.status === changedTo ? note.noteId : [])),
  )
  const undone = changes.filter(({ noteId }) => unchanged.has(noteId))
  for (const [status, notes] of groupBy(undone, (change) => change.status)) {
    await setNotesStatus(
      ctx,
      notes.map(({ noteId }) => noteId),
      status,
    )
  }
  return undone
}

function statusesOf({ tx }: WriteContext, noteIds: readonly NoteId[]): Promise<StatusChange[]> {
  return tx.getAll(
    Sql`SELECT id AS noteId, status FROM items WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}
