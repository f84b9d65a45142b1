import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize, readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import { type BoxLine, boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import {
  type TaskLine,
  taskLineBox,
  taskLineGone,
} from '@fendles/core/tasks/checklists/tickChecklistLines'
import type { NoteDateTask } from '@fendles/core/tasks/planDayChoice'
import { type CharRange, markersBefore } from '@fendles/core/tasks/sentenceAround'
import { cleanTaskName, cutTaskName, typedTaskText } from '@fendles/core/tasks/taskName'
import { claimOnFirstChange } from '@fendles/core/tasks/taskOrigin'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import type { LibraryTransaction } from '../../database/port'
import { readOnce } from '../../reads/makeRead'
import { noteTaskDatesRead } from '../../reads/tasks/taskReads'
import { changeNoteText } from '../note-document/changeNoteText'
import { liveNoteText } from '../note-document/liveNoteText'
import { withTextAtEnd } from '../notes/addToNote'
import { restoreNotes } from '../notes/deleteNotes'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { findDeletion, findLiveTask, liveSubtasks, liveTask, originOf } from '../tasks/liveTask'
import { addSubtask } from '../tasks/subtasks'
import { TaskRuleError } from '../tasks/taskRuleError'
import { deleteTypedNotes, type TypedNote, typedNotesOf } from '../tasks/typedNotes'
import { queueThingRestore, restoreThingRows } from '../things/deletedThings'
import { dropLink, writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'
import { readTaskLines } from './taskLines'
import { boxesFor } from './tickBoxesInText'
import { taskNameFromText } from './typedTask'

/**
 * Adds a task to the last checklist in a note, or starts a checklist. Returns the id of the new
 * task's parent task, or null if the server will create the new task.
 */
export async function addTaskToNote(
  ctx: WriteContext,
  { noteId, name: wantedName }: { noteId: NoteId; name: string },
): Promise<string | null> {
  const words = typedTaskText(wantedName)
  if (words === null) throw new TaskRuleError('Type a task to add one.')
  const base = await liveNoteText(ctx.tx, noteId)
  if (base === null) throw noteNotHereError()
  const content = withTaskLine(base, words, boxLinesOf(base).at(-1))
  await changeNoteText(ctx, { noteId, content, base })
  // Finds the task that `changeNoteText` created for the new line, by its creation time.
  const made = await ctx.tx.get<{ listId: string }>(
    Sql`SELECT line.parent_entity_id AS listId
    FROM item_entities link JOIN entities line ON line.id = link.entity_id
    WHERE link.item_id = ? AND line.created_at = ? AND line.parent_entity_id IS NOT NULL`,
    [noteId, ctx.now],
  )
  return made?.listId ?? null
}

/** Adds a subtask. If the task is a checklist in a note, the subtask also becomes its last line in the text. */
export async function addTaskLine(
  ctx: WriteContext,
  { taskId, name }: { taskId: ThingId; name: string },
): Promise<void> {
  // The task was deleted while the person was typing. What they typed wins.
  if ((await findDeletion(ctx.tx, taskId)) === 'elsewhere') await restoreTaskWithLine(ctx, taskId)
  const words = typedTaskText(name)
  const subtasks = words === null ? [] : await liveSubtasks(ctx.tx, taskId)
  const found = await findLinesInText(
    ctx.tx,
    subtasks.map(({ id }) => id),
  )
  if (words === null || found === null) {
    await addSubtask(ctx, { taskId, name })
    return
  }
  const { noteId, text, lines } = found
  await changeNoteText(ctx, {
    noteId,
    content: withTaskLine(text, words, lines.at(-1)),
    base: text,
  })
}

/**
 * Restores a task that was deleted on another device, with its list. If its line in the note is gone too, writes it
 * again: the task then keeps its id, so that its page and its row stay the same.
 */
export async function restoreTaskWithLine(ctx: WriteContext, taskId: ThingId): Promise<void> {
  // Only notes that were created for the task. The server restores others, and adds a line that says why.
  const ownNotes = await ctx.tx.getAll<{ id: NoteId }>(
    Sql`SELECT note.id FROM item_entities link JOIN items note ON note.id = item_id
      JOIN entities task ON task.id = entity_id AND task.created_at = note.created_at
    WHERE entity_id = ? AND note.deleted_at = link.deleted_at`,
    [taskId],
  )
  await restoreNotes(
    ctx,
    ownNotes.map(({ id }) => id),
  )
  const deleted = await ctx.tx.getAll<{ id: ThingId }>(
    Sql`SELECT list.id FROM entities task JOIN entities list ON list.id IN (task.id, task.parent_entity_id)
    WHERE task.id = ? AND list.deleted_at IS NOT NULL ORDER BY list.id = task.id`,
    [taskId],
  )
  for (const { id } of deleted) {
    await restoreThingRows(ctx, id)
    await queueThingRestore(ctx, id)
  }
  const line = await ctx.tx.get<{ noteId: NoteId; words: string; listId: ThingId }>(
    Sql`SELECT item_id AS noteId, anchor_text AS words, parent_entity_id AS listId
    FROM item_entities link JOIN entities task ON task.id = entity_id
    WHERE entity_id = ? AND link.deleted_at IS NULL AND line_char IS NOT NULL AND parent_entity_id IS NOT NULL`,
    [taskId],
  )
  const text = line && (await liveNoteText(ctx.tx, line.noteId))
  if (!text || (await findLinesInText(ctx.tx, [taskId]))) return
  const subtasks = await liveSubtasks(ctx.tx, line.listId)
  const others = await findLinesInText(
    ctx.tx,
    subtasks.map(({ id }) => id),
  )
  const lastLine = others?.lines.at(-1) ?? boxLinesOf(text).at(-1)
  const content = withTaskLine(text, line.words, lastLine)
  await changeNoteText(ctx, { noteId: line.noteId, content, base: text })
}

/**
 * Whether another device has deleted the line of a subtask. The text arrives first: the server only deletes the subtask
 * once nobody is typing in the note.
 */
export async function isLineDeleted(tx: LibraryTransaction, taskId: ThingId): Promise<boolean> {
  for (const [noteId, lines] of await readTaskLines(tx, [taskId])) {
    const text = await liveNoteText(tx, noteId)
    if (text === null) continue
    const boxes = await boxesFor(tx, { noteId, text }, lines)
    // If the words are still there, the line was only moved.
    const isDeleted = (line: TaskLine) =>
      line.subtask && taskLineGone(line, boxes) && taskLineBox(text, line) === null
    if (lines.some(isDeleted)) return true
  }
  return false
}

/**
 * Copies a subtask's new name to its line in the note. Otherwise, the next change to that line
 * would bring back the old name. Leaves a line alone if formatting or other words would be lost.
 */
export async function renameTaskLine(
  ctx: WriteContext,
  { taskId, before, name }: { taskId: ThingId; before: string; name: string },
): Promise<void> {
  const found = await findLinesInText(ctx.tx, [taskId])
  const line = found?.lines[0]
  const words = line && renameWords(line.words, before, name)
  if (!found || !line || !words) return
  const { noteId, text } = found
  const content = text.slice(0, line.wordsStart) + words + text.slice(line.wordsEnd)
  await changeNoteText(ctx, { noteId, content, base: text })
}

/**
 * Replaces only what differs between the names, so that the rest of the line keeps its formatting. Compares them as they
 * are read from a line, because a typed name can end in a colon.
 */
function renameWords(words: string, before: string, name: string): string | null {
  const wanted = cleanTaskName(name)
  if (wanted === null || cleanTaskName(words) !== cleanTaskName(before)) return null
  const start = commonPrefix(before, name)
  const end = commonSuffix(before, name, Math.min(before.length, name.length) - start)
  const replaced = before.slice(start, before.length - end)
  const typed = name.slice(start, name.length - end)
  for (let at = 0; at <= words.length; at++) {
    if (!words.startsWith(replaced, at)) continue
    const renamed = words.slice(0, at) + typed + words.slice(at + replaced.length)
    if (cleanTaskName(renamed) === wanted) return renamed
  }
  return null
}

async function findLinesInText(tx: LibraryTransaction, taskIds: readonly ThingId[]) {
  for (const [noteId, taskLines] of await readTaskLines(tx, taskIds)) {
    const text = await liveNoteText(tx, noteId)
    if (text === null) continue
    const boxes = await boxesFor(tx, { noteId, text }, taskLines)
    const offsets = new Set(taskLines.map((line) => taskLineBox(text, line, boxes)))
    const lines = boxLinesOf(text).filter(({ boxAt }) => offsets.has(boxAt))
    if (lines.length > 0) return { noteId, text, lines }
  }
  return null
}

function withTaskLine(text: string, words: string, lastLine: BoxLine | undefined): string {
  if (!lastLine) return withTextAtEnd(text, `- [ ] ${words}`)
  const [before, after] = [text.slice(0, lastLine.lineEnd), text.slice(lastLine.lineEnd)]
  // Use the empty box that pressing Enter leaves at the end of a list.
  const isFree = lastLine.words === '' && !lastLine.ticked
  return isFree ? `${before.trimEnd()} ${words}${after}` : `${before}\n- [ ] ${words}${after}`
}

type SelectionTasks = { created: ThingId[]; existing: ThingId[] }

export async function makeSelectionTasks(
  ctx: WriteContext,
  { noteId, body, from, to }: Selection,
): Promise<SelectionTasks> {
  const all = await readOnce(ctx.tx, noteTaskDatesRead(noteId))
  const tasks: SelectionTasks = { created: [], existing: [] }
  const lines = wordsOfLines(body, { start: from, end: to })
  if (lines.length === 0) throw new TaskRuleError('Select the words for the task first.')
  for (const words of lines) {
    const existing = all.find((task) => isTaskOfText(task, words, body))
    if (existing) tasks.existing.push(existing.id)
    else {
      const selection = { noteId, body, from: words.start, to: words.end }
      tasks.created.push(await makeSelectionTask(ctx, selection))
    }
  }
  return tasks
}

export async function undoSelectionTasks(
  ctx: WriteContext,
  taskIds: readonly ThingId[],
): Promise<void> {
  for (const id of taskIds) if (await findLiveTask(ctx.tx, id)) await deleteTask(ctx, id)
}

/** A divider, a fence around code, or the line below the header of a table. */
const ONLY_MARKERS = /^[\s>|:*_=-]*$|^[\s>]*(?:```|~~~)/

function wordsOfLines(text: string, { start, end }: CharRange): CharRange[] {
  const ranges: CharRange[] = []
  let at = text.lastIndexOf('\n', start - 1) + 1
  for (const line of text.slice(at, end).split('\n')) {
    const from = Math.max(start, at + markersBefore(line))
    const words = text.slice(from, at + line.length)
    const first = from + words.search(/\S/)
    if (words.trim() !== '' && !ONLY_MARKERS.test(line))
      ranges.push({ start: first, end: first + words.trim().length })
    at += line.length + 1
  }
  return ranges
}

function isTaskOfText(task: NoteDateTask, { start, end }: CharRange, text: string): boolean {
  const anchor = readAnchor(task)
  if (!anchor) return false
  const range = resolveBlockAnchor(text, anchor)
  const overlaps = range.state !== 'drifted' && range.start < end && start < range.end
  return overlaps && taskNameFromText(range.text) === taskNameFromText(text.slice(start, end))
}

type Selection = { noteId: NoteId; body: string; from: number; to: number }

export async function makeSelectionTask(
  ctx: WriteContext,
  { noteId, body, from, to }: Selection,
): Promise<ThingId> {
  const content = await liveNoteText(ctx.tx, noteId)
  if (content === null) throw new TaskRuleError('This note is no longer available.')
  if (content !== body) throw new TaskRuleError('Those words changed. Select them again.')
  if (from < 0 || from >= to || to > body.length) {
    throw new TaskRuleError('Select the words for the task first.')
  }
  const anchor = anchorize(body, from, to)
  const taskId = await insertTask(ctx, { name: taskNameFromText(anchor.anchorText) })
  await writeLink(ctx, { noteId, thingId: taskId, anchor })
  return taskId
}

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

export function noteNotHereError(): TaskRuleError {
  return new TaskRuleError('This note is not on this computer.')
}
