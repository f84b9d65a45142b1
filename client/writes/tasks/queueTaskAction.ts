import { getDeviceTimezone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskActionPayload } from '@fendles/core/wire/payloads/taskAction'
import { type Edit, holdUntilTextIsSent } from '../checklists/editHolds'
import type { WriteContext } from '../runWrite'
import { saveTaskActionSnapshot } from './taskActionSnapshot'
import type { TaskStateChange } from './taskStateChange'

/** A single change within an action. The server receives all of them together. */
export type InnerOp = TaskActionPayload['operations'][number]

type TaskAction = {
  actionId: string
  /** The task that the person ticked or reopened. */
  taskId: ThingId
  operations: InnerOp[]
  /** Text that the server has to receive first. */
  edit: Edit | null
  /** Used to restore each task's `origin`, such as "imported", if the server refuses the action. */
  changes?: TaskStateChange[]
}

export async function queueTaskAction(
  ctx: WriteContext,
  { actionId, taskId, operations, edit, changes }: TaskAction,
): Promise<void> {
  if (operations.length === 0) return
  const payload = { zone: getDeviceTimezone(), operations }
  const op = await ctx.queue(
    { entity: 'task_action', entityId: taskId, op: 'upsert', payload },
    { opId: actionId },
  )
  if (edit) await holdUntilTextIsSent(ctx, [op], edit)
  await saveTaskActionSnapshot(ctx.tx, { opId: actionId, operations, changes })
}

export function sharedOpFields(ctx: WriteContext) {
  return { op: 'upsert', opId: ctx.newId(), clientUpdatedAt: ctx.now } as const
}
