import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { readOnce } from '../../reads/makeRead'
import { foundTasksRead } from '../../reads/tasks/foundTasks'
import type { WriteContext } from '../runWrite'
import { deleteTask, restoreTask, type TaskDeletion } from '../tasks/deleteTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { dropLink, writeLink } from '../things/thingLinks'

// Tasks that AI found in notes and that the person hasn't edited yet.

type RemovedFoundTask =
  | { kind: 'unlinked'; taskId: ThingId; noteIds: NoteId[] }
  | { kind: 'deleted'; deletion: TaskDeletion }

/** Deletes the tasks found in these notes. Tasks also in another note are only unlinked. */
export async function removeFoundTasks(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
): Promise<RemovedFoundTask[]> {
  const removed: RemovedFoundTask[] = []
  for (const { id: taskId } of await readOnce(ctx.tx, foundTasksRead(noteIds))) {
    const links = await ctx.tx.getAll<{ noteId: NoteId; isLive: number }>(
      Sql`SELECT l.item_id AS noteId, n.id IS NOT NULL AS isLive FROM item_entities l
      LEFT JOIN items n ON n.id = l.item_id AND n.deleted_at IS NULL
      WHERE l.entity_id = ? AND l.deleted_at IS NULL ORDER BY l.item_id`,
      [taskId],
    )
    if (links.some(({ noteId, isLive }) => isLive === 1 && !noteIds.includes(noteId))) {
      const unlinked = links.map(({ noteId }) => noteId).filter((id) => noteIds.includes(id))
      for (const noteId of unlinked) await dropLink(ctx, noteId, taskId)
      removed.push({ kind: 'unlinked', taskId, noteIds: unlinked })
    } else {
      removed.push({ kind: 'deleted', deletion: await deleteTask(ctx, taskId) })
    }
  }
  return removed
}

export async function restoreFoundTasks(
  ctx: WriteContext,
  finds: readonly RemovedFoundTask[],
): Promise<void> {
  let count = 0
  for (const find of finds) {
    if (find.kind === 'deleted') count += await restoreTask(ctx, find.deletion)
    else {
      for (const noteId of find.noteIds) await writeLink(ctx, { noteId, thingId: find.taskId })
      count++
    }
  }
  if (count > 0 || finds.length === 0) return
  throw new TaskRuleError('That task cannot be brought back, because its note was deleted.')
}
