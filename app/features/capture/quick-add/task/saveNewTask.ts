import { requestPermissionForDueDate } from '@fendles/app/parts/tasks/day/reminderPermission'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import type { LocalDay } from '@fendles/core/tasks/taskDay'
import { afterCapture } from '../../saving/afterCapture'
import { taskDraftStore } from './taskDraftStore'

type NewTask = {
  name: string
  day: LocalDay
  repeat: string | null
  zone: string
  fendleId: FendleId | null
}

/** Saves the task in a new note that contains nothing else. */
export async function saveNewTask(
  client: LibraryClient,
  { name, day, repeat, zone, fendleId }: NewTask,
): Promise<ThingId> {
  const startedAt = Date.now()
  const fendles = fendleId === null ? [] : [fendleId]
  const task = { name, day: { ...day, dueZone: null }, recurrence: repeat, zone, fendles }
  const { noteId, taskId } = await client.write(async (ctx: WriteContext) => {
    await taskDraftStore(client).removeStored(ctx)
    return addTask(ctx, task)
  })
  if (day.dueOn !== null) void requestPermissionForDueDate()
  await afterCapture(client, { kind: 'task', noteId, startedAt, texts: { title: '', body: name } })
  return taskId
}
