import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { dayFromOldFields } from '@fendles/core/tasks/taskDay'
import type { DayResult } from '@fendles/core/tasks/taskMove'
import type { TaskOrigin } from '@fendles/core/tasks/taskOrigin'
import type { WriteContext } from '../runWrite'
import { findLiveTask, originOf } from '../tasks/liveTask'
import { setTaskDays, undoTaskDays } from '../tasks/taskDays'
import { noteNotHereError, TaskRuleError } from '../tasks/taskRuleError'

// If a note has a date of its own and several open tasks, the app asks which task the date belongs to.

type NoteDate = { dueAt: string | null; dueAllDay: boolean; scheduledFor: string | null }

export type DateAnswer = {
  noteId: NoteId
  date: NoteDate
  /** Null if the date belongs to none of the tasks. */
  task: { id: ThingId; origin: TaskOrigin | null; moved: DayResult[] } | null
}

type Answer = { noteId: NoteId; taskId: ThingId | null; zone: string }

export async function answerNoteDateQuestion(
  ctx: WriteContext,
  { noteId, taskId, zone }: Answer,
): Promise<DateAnswer> {
  const note = await readNoteDate(ctx, noteId)
  const { dueBasis, ...date } = note
  let task: DateAnswer['task'] = null
  if (taskId !== null) {
    const chosen = await findLiveTask(ctx.tx, taskId)
    if (!chosen) throw new TaskRuleError('This task is not on this computer.')
    const day = dayFromOldFields({ ...date, dueBasis }, zone)
    const takesDay = day.dueOn !== null && chosen.due_on === null
    const moved = takesDay ? await setTaskDays(ctx, [{ taskId, day }], zone) : []
    task = { id: taskId, origin: originOf(chosen), moved }
  }
  await writeNoteDate(ctx, noteId, { dueAt: null, dueAllDay: false, scheduledFor: null })
  return { noteId, date, task }
}

export async function undoNoteDateAnswer(
  ctx: WriteContext,
  { noteId, date, task }: DateAnswer,
  zone: string,
): Promise<void> {
  await readNoteDate(ctx, noteId)
  if (task && task.moved.length > 0) {
    await undoTaskDays(ctx, task.moved, zone)
    // Getting a day had made the task the person's own.
    if (task.origin === 'found' && (await findLiveTask(ctx.tx, task.id))) {
      const payload = { origin: 'found' } as const
      await ctx.update(things, task.id, { ...payload, updated_at: ctx.now })
      await ctx.queue({ entity: 'entity', entityId: task.id, op: 'upsert', payload })
    }
  }
  await writeNoteDate(ctx, noteId, date)
}

async function readNoteDate(
  { tx }: WriteContext,
  noteId: NoteId,
): Promise<NoteDate & { dueBasis: string | null }> {
  const note = await tx.get<{
    dueAt: string | null
    dueAllDay: number
    dueBasis: string | null
    scheduledFor: string | null
  }>(
    Sql`SELECT due_at AS dueAt, due_all_day AS dueAllDay, due_basis AS dueBasis,
      scheduled_for AS scheduledFor
    FROM items WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  if (!note) throw noteNotHereError()
  return { ...note, dueAllDay: note.dueAllDay === 1 }
}

async function writeNoteDate(ctx: WriteContext, noteId: NoteId, date: NoteDate): Promise<void> {
  await ctx.update(notes, noteId, {
    due_at: date.dueAt,
    due_all_day: date.dueAllDay,
    scheduled_for: date.scheduledFor,
    updated_at: ctx.now,
  })
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload: date })
}
