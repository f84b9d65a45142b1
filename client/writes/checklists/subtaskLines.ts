import { localeHabits } from '@fendles/core/dates/localeHabits'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type BoxLine, boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import {
  type TaskLine,
  taskLineBox,
  taskLineGone,
} from '@fendles/core/tasks/checklists/tickChecklistLines'
import { readTaskLine } from '@fendles/core/tasks/readTaskLine'
import { cleanTaskName, typedTaskText } from '@fendles/core/tasks/taskName'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import type { LibraryTransaction } from '../../database/port'
import { changeNoteText } from '../note-document/changeNoteText'
import { liveNoteText } from '../note-document/liveNoteText'
import { withTextAtEnd } from '../notes/addToNote'
import { restoreNotes } from '../notes/deleteNotes'
import type { WriteContext } from '../runWrite'
import { findDeletion, liveSubtasks } from '../tasks/liveTask'
import { addSubtask } from '../tasks/subtasks'
import { setTaskDays } from '../tasks/taskDays'
import { noteNotHereError, TaskRuleError } from '../tasks/taskRuleError'
import { queueThingRestore, restoreThingRows } from '../things/deletedThings'
import { readTaskLines } from './taskLines'
import { boxesFor } from './tickBoxesInText'

type AddedTaskLine = {
  /** The new task's parent task. */
  listId: ThingId
  isDue: boolean
}

/**
 * Adds a task to the last checklist in a note, or starts a checklist. Returns null if the server will create the task.
 */
export async function addTaskToNote(
  ctx: WriteContext,
  { noteId, name: wantedName }: { noteId: NoteId; name: string },
): Promise<AddedTaskLine | null> {
  const words = typedTaskText(wantedName)
  if (words === null) throw new TaskRuleError('Type a task to add one.')
  const base = await liveNoteText(ctx.tx, noteId)
  if (base === null) throw noteNotHereError()
  return writeTaskLine(ctx, { noteId, text: base, words, lastLine: boxLinesOf(base).at(-1) })
}

/**
 * Adds a subtask. If the task is a checklist in a note, the subtask also becomes its last line in the text. Returns null
 * if the server will create the subtask.
 */
export async function addTaskLine(
  ctx: WriteContext,
  { taskId, name }: { taskId: ThingId; name: string },
): Promise<AddedTaskLine | null> {
  // The task was deleted while the person was typing. What they typed wins.
  if ((await findDeletion(ctx.tx, taskId)) === 'elsewhere') await restoreTaskWithLine(ctx, taskId)
  const words = typedTaskText(name)
  const list = words === null ? null : await findListInText(ctx.tx, taskId)
  if (words !== null && list !== null)
    return writeTaskLine(ctx, { ...list, words, lastLine: list.lines.at(-1) })
  const subtaskId = await addSubtask(ctx, { taskId, name })
  return { listId: taskId, isDue: await setDayFromWords(ctx, subtaskId, name) }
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
  const list = await findListInText(ctx.tx, line.listId)
  const lastLine = list?.lines.at(-1) ?? boxLinesOf(text).at(-1)
  await writeTaskLine(ctx, { ...line, text, lastLine })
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
 * Copies a task's new name to its line in the note. Otherwise, the next change to that line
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

/** Finds the lines of a task's subtasks. Null if they aren't in a note. */
async function findListInText(tx: LibraryTransaction, taskId: ThingId) {
  const subtasks = await liveSubtasks(tx, taskId)
  return findLinesInText(
    tx,
    subtasks.map(({ id }) => id),
  )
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

type NewLine = { noteId: NoteId; text: string; words: string; lastLine: BoxLine | undefined }

/** Adds a line below `lastLine`. Without one, starts a checklist at the end of the note. */
async function writeTaskLine(
  ctx: WriteContext,
  { noteId, text, words, lastLine }: NewLine,
): Promise<AddedTaskLine | null> {
  await changeNoteText(ctx, { noteId, content: withTaskLine(text, words, lastLine), base: text })
  // Finds the task that `changeNoteText` created for the new line, by its creation time.
  const made = await ctx.tx.get<{ id: ThingId; listId: ThingId }>(
    Sql`SELECT line.id, line.parent_entity_id AS listId
    FROM item_entities link JOIN entities line ON line.id = link.entity_id
    WHERE link.item_id = ? AND line.created_at = ? AND line.parent_entity_id IS NOT NULL`,
    [noteId, ctx.now],
  )
  return made && { listId: made.listId, isDue: await setDayFromWords(ctx, made.id, words) }
}

/** Makes the task due on the day in its words, if they name one. Returns whether they do. */
async function setDayFromWords(
  ctx: WriteContext,
  taskId: ThingId,
  words: string,
): Promise<boolean> {
  const zone = getDeviceTimezone()
  const due = readTaskLine(words, { now: new Date(ctx.now), zone, ...localeHabits() })
  if (due) await setTaskDays(ctx, [{ taskId, day: due.day }], zone)
  return due !== null
}

function withTaskLine(text: string, words: string, lastLine: BoxLine | undefined): string {
  if (!lastLine) return withTextAtEnd(text, `- [ ] ${words}`)
  const [before, after] = [text.slice(0, lastLine.lineEnd), text.slice(lastLine.lineEnd)]
  // Use the empty box that pressing Enter leaves at the end of a list.
  const isFree = lastLine.words === '' && !lastLine.ticked
  return isFree ? `${before.trimEnd()} ${words}${after}` : `${before}\n- [ ] ${words}${after}`
}
