import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import {
  anchorize,
  type BlockAnchor,
  readAnchor,
  resolveBlockAnchor,
} from '@fendles/core/tasks/blockAnchor'
import { checkboxInserts } from '@fendles/core/tasks/checklists/checkboxInserts'
import type { TaskOrigin } from '@fendles/core/tasks/taskOrigin'
import type { LibraryReader } from '../../database/port'
import { editNoteDocument } from '../note-document/editNoteDocument'
import { liveNoteText } from '../note-document/liveNoteText'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { findLiveTask, liveSubtasks, originOf } from '../tasks/liveTask'
import { noteNotHereError, TaskRuleError } from '../tasks/taskRuleError'
import { writeLink } from '../things/thingLinks'
import { type BoxMark, insertBoxMarks, removeBoxMarks } from './boxMarks'
import { readDeletedWithLine } from './lineTasks'

type MadeCheckboxes = {
  noteId: NoteId
  marks: BoxMark[]
  /** `listId` and `line` are from after the change, the other fields from before. */
  tasks: {
    id: ThingId
    origin: TaskOrigin | null
    sortKey: string | null
    anchor: BlockAnchor
    listId: ThingId | null
    line: string
  }[]
}

type FoundTask = Omit<MadeCheckboxes['tasks'][number], 'listId' | 'line'>

/** Adds a checkbox to the lines of these tasks, which turns them into a checklist. */
export async function makeCheckboxes(
  ctx: WriteContext,
  { noteId, taskIds }: { noteId: NoteId; taskIds: readonly ThingId[] },
): Promise<MadeCheckboxes> {
  const content = await textOfNote(ctx, noteId)
  const tasks = await readTasks(ctx, noteId, taskIds)
  const plan = checkboxInserts(
    content,
    tasks.map(({ id, anchor }) => ({ ...resolveBlockAnchor(content, anchor), taskId: id })),
  )
  let marks: BoxMark[] = []
  const texts =
    plan &&
    (await editNoteDocument(ctx, noteId, (document) => {
      marks = insertBoxMarks(document.getText('body'), plan.inserts)
    }))
  if (!texts) throw new TaskRuleError('These lines could not be turned into a checklist.')
  const made: MadeCheckboxes['tasks'] = []
  for (const task of tasks) {
    const current = await findLiveTask(ctx.tx, task.id)
    const line = await readLinkAnchor(ctx.tx, noteId, task.id)
    if (!current?.parent_entity_id || !line) continue
    made.push({ ...task, listId: current.parent_entity_id, line: line.anchorText })
  }
  return { noteId, marks, tasks: made }
}

/** Returns false if there was nothing left to undo. */
export async function undoMakeCheckboxes(
  ctx: WriteContext,
  { noteId, marks, tasks }: MadeCheckboxes,
): Promise<boolean> {
  const content = await textOfNote(ctx, noteId)
  const deletedWithLine = await readDeletedWithLine(ctx.tx, noteId)
  const lines: (MadeCheckboxes['tasks'][number] & { linkAnchor: BlockAnchor | null })[] = []
  for (const task of tasks) {
    const current = await ctx.tx.get<{ listId: string | null; deletedAt: string | null }>(
      Sql`SELECT parent_entity_id AS listId, deleted_at AS deletedAt FROM entities WHERE id = ?`,
      [task.id],
    )
    // If the person has deleted the line since, its task was deleted too, but only because the line had a checkbox by
    // then. So undo restores the task.
    const isUndoable =
      current && (current.deletedAt === null || deletedWithLine.get(task.id) === current.deletedAt)
    if (!isUndoable || current.listId !== task.listId) continue
    lines.push({ ...task, linkAnchor: await readLinkAnchor(ctx.tx, noteId, task.id) })
  }
  const texts = await editNoteDocument(ctx, noteId, (document) =>
    removeBoxMarks(document.getText('body'), marks),
  )
  if (!texts) throw new TaskRuleError('This note cannot be changed right now.')

  // Removing the boxes deleted the tasks, so restore them.
  for (const { id, origin, sortKey, anchor, line, linkAnchor } of lines) {
    const row = { parent_entity_id: null, sort_key: sortKey, origin, deleted_at: null }
    await ctx.update(things, id, { ...row, updated_at: ctx.now })
    const payload = { parentEntityId: null, sortKey, origin }
    await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
    const isRewritten = linkAnchor !== null && linkAnchor.anchorText !== line
    const newAnchor = isRewritten ? anchorIn(texts.body, linkAnchor) : anchor
    await writeLink(ctx, { noteId, thingId: id, anchor: newAnchor, lineChar: null })
  }
  for (const listId of new Set(lines.map((task) => task.listId))) {
    const listExists = listId !== null && (await findLiveTask(ctx.tx, listId)) !== null
    if (listExists && (await liveSubtasks(ctx.tx, listId)).length === 0)
      await deleteTask(ctx, listId)
  }
  return texts.body !== content || lines.length > 0
}

async function readTasks({ tx }: WriteContext, noteId: NoteId, taskIds: readonly ThingId[]) {
  const tasks: FoundTask[] = []
  for (const id of taskIds) {
    const task = await findLiveTask(tx, id)
    const anchor = await readLinkAnchor(tx, noteId, id)
    if (!task || !anchor) continue
    tasks.push({ id, origin: originOf(task), sortKey: task.sort_key, anchor })
  }
  return tasks
}

async function readLinkAnchor(
  tx: LibraryReader,
  noteId: NoteId,
  taskId: ThingId,
): Promise<BlockAnchor | null> {
  const link = await tx.get<{ [Field in keyof BlockAnchor]: BlockAnchor[Field] | null }>(
    Sql`SELECT anchor_start AS anchorStart, anchor_end AS anchorEnd, anchor_hash AS anchorHash,
      anchor_text AS anchorText
    FROM item_entities WHERE item_id = ? AND entity_id = ? AND deleted_at IS NULL`,
    [noteId, taskId],
  )
  return link && readAnchor(link)
}

function anchorIn(text: string, linkAnchor: BlockAnchor): BlockAnchor {
  const { start, end, state } = resolveBlockAnchor(text, linkAnchor)
  return state === 'drifted' ? linkAnchor : anchorize(text, start, end)
}

async function textOfNote({ tx }: WriteContext, noteId: NoteId): Promise<string> {
  const text = await liveNoteText(tx, noteId)
  if (text === null) throw noteNotHereError()
  return text
}
