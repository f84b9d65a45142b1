import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { cutTaskName } from '@fendles/core/tasks/taskName'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import { liveNoteText } from '../note-document/liveNoteText'
import type { WriteContext } from '../runWrite'
import { liveTask, originOf } from '../tasks/liveTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { deleteTypedNotes, type TypedNote, typedNotesOf } from '../tasks/typedNotes'
import { dropLink, writeLink } from '../things/thingLinks'

/** Moves a task from all its notes to the note `toNoteId`. */
export async function moveTaskToNote(
  ctx: WriteContext,
  { taskId, toNoteId }: { taskId: ThingId; toNoteId: NoteId },
): Promise<void> {
  const task = await liveTask(ctx.tx, taskId)
  if ((await liveNoteText(ctx.tx, toNoteId)) === null) {
    throw new TaskRuleError('That note is not on this computer.')
  }
  const links = await ctx.tx.getAll<{ noteId: NoteId }>(
    Sql`SELECT item_id AS noteId FROM item_entities WHERE entity_id = ? AND deleted_at IS NULL
    ORDER BY item_id`,
    [taskId],
  )
  const others = links.filter(({ noteId }) => noteId !== toNoteId)
  if (others.length === 0 && links.length > 0) {
    throw new TaskRuleError('This task is already in that note.')
  }
  const claim = claimOnFirstChange(originOf(task))
  if (claim.origin) {
    await ctx.update(things, taskId, { ...claim, updated_at: ctx.now })
    await ctx.queue({ entity: 'entity', entityId: taskId, op: 'upsert', payload: claim })
  }
  const typedNotes = await typedNotesOf(ctx.tx, taskId)
  await writeLink(ctx, { noteId: toNoteId, thingId: taskId })
  for (const { noteId } of others) await dropLink(ctx, noteId, taskId)
  // Delete notes that were created only for this task, unless their text is too long for the task's
  // name and would be lost.
  const isInName = ({ words }: TypedNote) => cutTaskName(words) === words
  await deleteTypedNotes(ctx, typedNotes.filter(isInName), [])
}
