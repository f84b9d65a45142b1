import { things } from '@fendles/core/schema/things'
import { type BlockAnchor, readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { checkboxInserts } from '@fendles/core/tasks/checklists/checkboxInserts'
import type { TaskOrigin } from '@fendles/core/tasks/taskOrigin'
import { editNoteDocument } from '../note-document/editNoteDocument'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { findLiveTask, liveSubtasks, originOf } from '../tasks/liveTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { writeLink } from '../things/thingLinks'
import { type BoxMark, insertBoxMarks, takeOffBoxMarks } from './boxMarks'
import { noNote } from './taskInNote'

/** What the undo takes. */
export type MadeCheckboxes = {
  noteId: string
  marks: BoxMark[]
  /** The tasks as they were before they became lines of a checklist. */
  tasks: {
    id: string
    origin: TaskOrigin | null
    sortKey: string | null
    anchor: BlockAnchor
    listId: string | null
  }[]
}

/**
 * Puts a box before the lines of these tasks. They become a checklist like any other: by what the
 * note's text says.
 */
export async function makeCheckboxes(
  ctx: WriteContext,
  { noteId, taskIds }: { noteId: string; taskIds: readonly string[] },
): Promise<MadeCheckboxes> {
  const content = await liveContent(ctx, noteId)
  const tasks = await readTasks(ctx, noteId, taskIds)
  const plan = checkboxInserts(
    content,
    tasks.map(({ id, anchor }) => ({ ...resolveBlockAnchor(content, anchor), taskId: id })),
  )
  let marks: BoxMark[] = []
  const words =
    plan &&
    (await editNoteDocument(ctx, noteId, (document) => {
      marks = insertBoxMarks(document.getText('body'), plan.inserts)
    }))
  if (!words) throw new TaskRuleError('These lines could not be made a checklist.')
  const made: MadeCheckboxes['tasks'] = []
  for (const task of tasks) {
    const now = await findLiveTask(ctx.tx, task.id)
    if (now?.parent_entity_id) made.push({ ...task, listId: now.parent_entity_id })
  }
  return { noteId, marks, tasks: made }
}

/** Says whether there was anything left to undo. */
export async function undoMakeCheckboxes(
  ctx: WriteContext,
  { noteId, marks, tasks }: MadeCheckboxes,
): Promise<boolean> {
  const content = await liveContent(ctx, noteId)
  const unchanged: MadeCheckboxes['tasks'] = []
  for (const task of tasks) {
    const now = await findLiveTask(ctx.tx, task.id)
    if (now?.parent_entity_id === task.listId) unchanged.push(task)
  }
  const words = await editNoteDocument(ctx, noteId, (document) =>
    takeOffBoxMarks(document.getText('body'), marks),
  )
  if (!words) throw new TaskRuleError('This note cannot be changed right now.')

  // Their boxes took the tasks along.
  for (const { id, origin, sortKey, anchor } of unchanged) {
    const place = { parent_entity_id: null, sort_key: sortKey, origin, deleted_at: null }
    await ctx.update(things, id, { ...place, updated_at: ctx.now })
    const payload = { parentEntityId: null, sortKey, origin }
    await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
    await writeLink(ctx, { noteId, thingId: id, anchor, lineChar: null })
  }
  for (const listId of new Set(unchanged.map((task) => task.listId))) {
    const isLeft = listId !== null && (await findLiveTask(ctx.tx, listId)) !== null
    if (isLeft && (await liveSubtasks(ctx.tx, listId)).length === 0) await deleteTask(ctx, listId)
  }
  return words.body !== content || unchanged.length > 0
}

async function readTasks({ tx }: WriteContext, noteId: string, taskIds: readonly string[]) {
  const tasks: MadeCheckboxes['tasks'] = []
  for (const id of taskIds) {
    const task = await findLiveTask(tx, id)
    const link = await tx.get<{ [Field in keyof BlockAnchor]: BlockAnchor[Field] | null }>(
      `SELECT anchor_start AS anchorStart, anchor_end AS anchorEnd, anchor_hash AS anchorHash,
        anchor_text AS anchorText
      FROM item_entities WHERE item_id = ? AND entity_id = ? AND deleted_at IS NULL`,
      [noteId, id],
    )
    const anchor = link && readAnchor(link)
    if (!task || !anchor) continue
    tasks.push({ id, origin: originOf(task), sortKey: task.sort_key, anchor, listId: null })
  }
  return tasks
}

async function liveContent({ tx }: WriteContext, noteId: string): Promise<string> {
  const note = await tx.get<{ content: string }>(
    'SELECT content FROM items WHERE id = ? AND deleted_at IS NULL',
    [noteId],
  )
  if (note) return note.content
  throw noNote()
}
