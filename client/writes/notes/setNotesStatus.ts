import { type NoteStatus, notes } from '@fendles/core/schema/notes'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { WriteContext } from '../runWrite'

/** With the status that the note had before, for a way back. */
export type StatusChange = { noteId: string; status: NoteStatus }

/** Gives those that really changed. */
export async function setNotesStatus(
  ctx: WriteContext,
  noteIds: readonly string[],
  status: NoteStatus,
): Promise<StatusChange[]> {
  const before = await statusesOf(ctx, noteIds)
  const changed = before.filter((note) => note.status !== status)
  for (const { noteId } of changed) {
    const times = { client_updated_at: ctx.now, updated_at: ctx.now }
    await ctx.update(notes, noteId, { status, ...times })
    await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload: { status } })
  }
  return changed
}

/** A done note that isn't archived stays done when it is to come out of the archive. */
export async function setNotesArchived(
  ctx: WriteContext,
  noteIds: readonly string[],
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

function statusesOf({ tx }: WriteContext, noteIds: readonly string[]): Promise<StatusChange[]> {
  return tx.getAll(
    `SELECT id AS noteId, status FROM items WHERE deleted_at IS NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}
