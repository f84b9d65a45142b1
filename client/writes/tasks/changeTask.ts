import type { ThingId } from '@fendles/core/ids/recordId'
import type { WriteContext } from '../runWrite'
import { deleteTask, restoreTask, type TaskDeletion } from './deleteTask'
import { liveTask } from './liveTask'
import { completeTask, reopenTask, undoTaskStateChanges } from './taskActions'
import { TaskRuleError } from './taskRuleError'
import type { TaskStateChange } from './taskStateChange'

export type TaskVerb = 'complete' | 'reopen' | 'delete'

export type TaskChange =
  | { kind: 'deleted'; deletion: TaskDeletion }
  | { kind: 'ticked'; changes: readonly TaskStateChange[] }

/** Applies an action to one of several selected tasks. Fails if nothing would change, so `writeEach` skips the task. */
export async function changeTask(
  ctx: WriteContext,
  taskId: ThingId,
  verb: TaskVerb,
): Promise<TaskChange> {
  if (verb === 'delete') return { kind: 'deleted', deletion: await deleteTask(ctx, taskId) }
  const { state } = await liveTask(ctx.tx, taskId)
  if ((state === 'done') === (verb === 'complete')) {
    throw new TaskRuleError('The task already has this state.')
  }
  const changes = await (verb === 'complete' ? completeTask : reopenTask)(ctx, taskId)
  return { kind: 'ticked', changes }
}

export async function undoTaskChange(ctx: WriteContext, change: TaskChange): Promise<void> {
  if (change.kind === 'ticked') return undoTaskStateChanges(ctx, change.changes)
  if ((await restoreTask(ctx, change.deletion)) === 0) {
    throw new TaskRuleError('Could not restore task.')
  }
}

export function changedTaskIds(change: TaskChange): ThingId[] {
  const tasks = change.kind === 'deleted' ? change.deletion.rows : change.changes
  return tasks.map(({ id }) => id)
}
