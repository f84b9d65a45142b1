import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { checkTaskDay, type TaskDay } from '@fendles/core/tasks/taskDay'
import { checklistTaskName, TASK_NAME_FALLBACK, typedTaskText } from '@fendles/core/tasks/taskName'
import { firstDayOfRepeat } from '@fendles/core/tasks/taskRepeat'
import { deleteNotes } from '../notes/deleteNotes'
import { makeNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { findLiveTask, liveSubtasks, type TaskRecord } from '../tasks/liveTask'
import { storedRepeatRule } from '../tasks/taskDays'
import { TaskRuleError } from '../tasks/taskRuleError'
import { writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'

// A typed task is a note whose text consists only of the task.

export type TypedTask = {
  noteId: NoteId
  content: string
  /** Null to use the text as the name. */
  name: string | null
  day: TaskDay | null
  recurrence: string | null
  zone: string
}

export async function writeTypedTask(ctx: WriteContext, task: TypedTask): Promise<ThingId> {
  const { noteId, name, zone } = task
  const text = task.content.trim()
  if (text === '') throw new TaskRuleError('A task needs some words.')
  const recurrence = task.recurrence === null ? null : storedRepeatRule(task.recurrence)
  const day = readDay(task.day)
  const needsFirstDay = recurrence !== null && day.dueOn === null
  const dueOn = needsFirstDay
    ? firstDayOfRepeat(recurrence, dayKeyInZone(ctx.now, zone))
    : day.dueOn
  const taskId = await insertTask(ctx, {
    name: checklistTaskName(name ?? '') ?? taskNameFromText(text),
    due: { day: { ...day, dueOn }, recurrence, zone },
  })
  await writeLink(ctx, { noteId, thingId: taskId, anchor: anchorize(text, 0, text.length) })
  return taskId
}

export function taskNameFromText(text: string): string {
  return checklistTaskName(text.split('\n')[0] ?? '') ?? TASK_NAME_FALLBACK
}

function readDay(given: TaskDay | null): TaskDay {
  const checked = checkTaskDay(given)
  if (checked.ok) return checked.day
  throw new TaskRuleError(checked.message)
}

type AddedTask = { taskId: ThingId; noteId: NoteId; content: string; task: TaskRecord }

type TaskToAdd = {
  name: string
  day?: TaskDay
  recurrence?: string | null
  zone: string
  fendles?: readonly FendleId[]
}

export async function addTask(
  ctx: WriteContext,
  { name, day, recurrence, zone, fendles }: TaskToAdd,
): Promise<AddedTask> {
  // Removes a checkbox from the text, because the note would otherwise also get a checklist.
  const content = typedTaskText(name)
  if (content === null) throw new TaskRuleError('A task needs some words.')
  const { id: noteId } = await makeNote(ctx, { content, fendles })
  const typed = { noteId, content, name: null, day: day ?? null, zone }
  const taskId = await writeTypedTask(ctx, { ...typed, recurrence: recurrence ?? null })
  const task = await findLiveTask(ctx.tx, taskId)
  if (!task) throw new TaskRuleError('The task could not be read after saving it.')
  return { taskId, noteId, content, task }
}

export async function undoAddTask(ctx: WriteContext, added: AddedTask): Promise<void> {
  const { taskId, noteId, content } = added
  const note = await ctx.tx.get<{ content: string; titleSource: string | null }>(
    Sql`SELECT content, title_source AS titleSource FROM ${quoteIdent(notes.name)}
    WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  const isNoteChanged = note !== null && (note.content !== content || note.titleSource === 'user')
  const task = await ctx.tx.get<TaskRecord>(
    Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE id = ?`,
    [taskId],
  )
  const subtasks = await liveSubtasks(ctx.tx, taskId)
  if (isNoteChanged || !task || !isUnchangedSinceAdded(task, added.task) || subtasks.length > 0) {
    throw new TaskRuleError(
      'This task or its note has changed. Delete it from Tasks if you still want to remove it.',
    )
  }
  if (task.deleted_at === null) await deleteTask(ctx, taskId)
  if (note) await deleteNotes(ctx, [noteId])
}

/** Compares only what the person can change, not the fields set by the server. */
function isUnchangedSinceAdded(task: TaskRecord, added: TaskRecord): boolean {
  const factsOf = ({ name, state, due_on, due_time, due_zone, recurrence, remind }: TaskRecord) =>
    JSON.stringify([name, state, due_on, due_time, due_zone, recurrence, remind])
  return factsOf(task) === factsOf(added) && task.parent_entity_id === null
}
