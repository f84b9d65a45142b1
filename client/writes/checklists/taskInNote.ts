import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { taskNameOfWords } from '@fendles/core/tasks/taskName'
import { personsFirstWrite } from '@fendles/core/tasks/taskOrigin'
import type { WriteContext } from '../runWrite'
import { liveTask, originOf } from '../tasks/liveTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { insertTask } from './insertTask'
import { dropLink, writeLink } from './taskLinks'
import { nameOfWords } from './typedTask'

/** Adds a task to a note that has no words for it. */
export async function addTaskToNote(
  ctx: WriteContext,
  { noteId, name: words }: { noteId: string; name: string },
): Promise<string> {
  const name = taskNameOfWords(words)
  if (name === null) throw new TaskRuleError('Type a task to add one.')
  if ((await liveContent(ctx, noteId)) === null) throw noNote()
  const taskId = await insertTask(ctx, { name })
  await writeLink(ctx, { noteId, taskId })
  return taskId
}

type Selection = { noteId: string; body: string; from: number; to: number }

/** Makes a task of words that the person selected in a note. */
export async function makeSelectionTask(
  ctx: WriteContext,
  { noteId, body, from, to }: Selection,
): Promise<string> {
  const content = await liveContent(ctx, noteId)
  if (content === null) throw new TaskRuleError('This note is no longer available.')
  if (content !== body) throw new TaskRuleError('Those words changed. Select them again.')
  if (from < 0 || from >= to || to > body.length) {
    throw new TaskRuleError('Select the words for the task first.')
  }
  const anchor = anchorize(body, from, to)
  const taskId = await insertTask(ctx, { name: nameOfWords(anchor.anchorText) })
  await writeLink(ctx, { noteId, taskId, anchor })
  return taskId
}

/** Takes a task out of all its notes, into another one. */
export async function moveTaskToNote(
  ctx: WriteContext,
  { taskId, toNoteId }: { taskId: string; toNoteId: string },
): Promise<void> {
  const task = await liveTask(ctx.tx, taskId)
  if ((await liveContent(ctx, toNoteId)) === null) {
    throw new TaskRuleError('That note is not on this computer.')
  }
  const links = await ctx.tx.getAll<{ noteId: string }>(
    `SELECT item_id AS noteId FROM item_entities WHERE entity_id = ? AND deleted_at IS NULL
    ORDER BY item_id`,
    [taskId],
  )
  const others = links.filter(({ noteId }) => noteId !== toNoteId)
  if (others.length === 0 && links.length > 0) {
    throw new TaskRuleError('This task is already in that note.')
  }
  const claim = personsFirstWrite(originOf(task))
  if (claim.origin) {
    await ctx.update(things, taskId, { ...claim, updated_at: ctx.now })
    await ctx.queue({ entity: 'entity', entityId: taskId, op: 'upsert', payload: claim })
  }
  await writeLink(ctx, { noteId: toNoteId, taskId })
  for (const { noteId } of others) await dropLink(ctx, noteId, taskId)
}

export function noNote(): TaskRuleError {
  return new TaskRuleError('This note is not on this computer.')
}

async function liveContent({ tx }: WriteContext, noteId: string): Promise<string | null> {
  const note = await tx.get<{ content: string }>(
    'SELECT content FROM items WHERE id = ? AND deleted_at IS NULL',
    [noteId],
  )
  return note?.content ?? null
}
