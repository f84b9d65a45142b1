import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  changedTaskIds,
  changeTask,
  type TaskChange,
  type TaskVerb,
  undoTaskChange,
} from '@fendles/client/writes/tasks/changeTask'
import type { ThingId } from '@fendles/core/ids/recordId'
import { numberWording } from '@fendles/core/wording/count'
import type { BulkChange } from './useBulkChange'
import { whatWorks } from './whatWorks'

/** One write, with the picked tasks that it dealt with: a task takes its subtasks along. */
export type PickedTaskChange = { taskIds: ThingId[]; change: TaskChange }

const wording: Record<TaskVerb, { did: string; verb: string }> = {
  complete: { did: 'Marked done', verb: 'mark those done' },
  reopen: { did: 'Reopened', verb: 'reopen those' },
  delete: { did: 'Deleted', verb: 'delete those' },
}

/** Each task changes by itself, so that one that can't doesn't hold up the others. */
export function changingTasks(
  client: Pick<LibraryClient, 'write'>,
  verb: TaskVerb,
  picked: readonly string[],
): BulkChange<ThingId, PickedTaskChange> {
  const left = new Set(picked)

  async function changeOne(taskId: ThingId): Promise<PickedTaskChange[]> {
    if (!left.has(taskId)) return []
    const change = await client.write(changeTask, taskId, verb)
    const taskIds = changedTaskIds(change).filter((id) => left.delete(id))
    return [{ taskIds, change }]
  }
  async function undoOne({ taskIds, change }: PickedTaskChange): Promise<string[]> {
    await client.write(undoTaskChange, change)
    return taskIds
  }

  return {
    stepSize: 20,
    write: (taskIds) => whatWorks(taskIds, changeOne),
    undo: (changes) => whatWorks(changes, undoOne),
    did: (changes) => {
      const count = changes.reduce((sum, { taskIds }) => sum + taskIds.length, 0)
      return `${wording[verb].did} ${numberWording(count)}`
    },
    verb: wording[verb].verb,
  }
}
