import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import {
  changedTaskIds,
  changeTask,
  type TaskChange,
  type TaskVerb,
  undoTaskChange,
} from '@fendles/client/writes/tasks/changeTask'
import { writeEach } from '@fendles/client/writes/writeEach'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import { type BulkChange, THINGS_PER_STEP } from './useBulkChange'

/** `taskIds` are all selected tasks that this change affected, such as a task and its subtasks. */
export type PickedTaskChange = { taskIds: ThingId[]; change: TaskChange }

const wording: Record<TaskVerb, { did: string; verb: string }> = {
  complete: { did: 'Marked done', verb: 'mark those done' },
  reopen: { did: 'Reopened', verb: 'reopen those' },
  delete: { did: 'Deleted', verb: 'delete those' },
}

export function changingTasks(
  client: Pick<LibraryClient, 'write'>,
  verb: TaskVerb,
  picked: readonly string[],
): BulkChange<ThingId, PickedTaskChange> {
  // Changing a task can also change its subtasks or parent, so those must not be changed again.
  const remaining = new Set(picked)

  async function changeOne(ctx: WriteContext, taskId: ThingId): Promise<PickedTaskChange[]> {
    if (!remaining.has(taskId)) return []
    const change = await changeTask(ctx, taskId, verb)
    const taskIds = changedTaskIds(change).filter((id) => remaining.delete(id))
    return [{ taskIds, change }]
  }
  async function undoOne(
    ctx: WriteContext,
    { taskIds, change }: PickedTaskChange,
  ): Promise<string[]> {
    await undoTaskChange(ctx, change)
    return taskIds
  }

  return {
    stepSize: THINGS_PER_STEP,
    write: async (taskIds) =>
      (await client.write(writeEach<ThingId, PickedTaskChange[]>, taskIds, changeOne)).flat(),
    undo: async (changes) =>
      (await client.write(writeEach<PickedTaskChange, string[]>, changes, undoOne)).flat(),
    did: (changes) => {
      const count = changes.reduce((sum, { taskIds }) => sum + taskIds.length, 0)
      return `${wording[verb].did} ${numberWording(count)}`
    },
    verb: wording[verb].verb,
  }
}
