import { requestPermissionForDueDate } from '@fendles/app/parts/tasks/day/reminderPermission'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { type AddedTask, saveAdded } from '@fendles/client/writes/unfinishedEdits'
import type { ThingId } from '@fendles/core/ids/recordId'
import { afterCapture } from '../../saving/afterCapture'

/** Saves the task in a new note that contains nothing else. */
export async function saveNewTask(client: LibraryClient, added: AddedTask): Promise<ThingId> {
  const startedAt = Date.now()
  const { text: name, task } = added
  const save = (ctx: WriteContext) => addTask(ctx, { ...task, name })
  const { noteId, taskId } = await saveAdded(client, added, save)
  if (task.day.dueOn !== null) void requestPermissionForDueDate()
  await afterCapture(client, { kind: 'task', noteId, startedAt, texts: { title: '', body: name } })
  return taskId
}
