import { getDeviceTimezone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { TaskActionPayload } from '@fendles/core/wire/payloads/taskAction'
import { type Edit, holdBehindEdit, holdWithRowsWaitingForAnEdit } from '../checklists/editHolds'
import type { WriteContext } from '../runWrite'
import { saveTaskActionSnapshot } from './taskActionSnapshot'
import type { TaskStateChange } from './taskStateChange'

/** One change inside an action. All of them reach the server together. */
export type InnerOp = TaskActionPayload['operations'][number]

type TaskAction = {
  actionId: string
  /** The task that the person acted on. */
  taskId: ThingId
  operations: InnerOp[]
  /** Words that the server has to get before. */
  edit: Edit | null
  /** So that a refusal can give a found task back its origin. */
  changes?: TaskStateChange[]
}

export async function queueTaskAction(
  ctx: WriteContext,
  { actionId, taskId, operations, edit, changes }: TaskAction,
): Promise<void> {
  if (operations.length === 0) return
  const op: OutboxOp = await ctx.queue(
    {
      entity: 'task_action',
      entityId: taskId,
      op: 'upsert',
      payload: { zone: getDeviceTimezone(), operations },
    },
    { opId: actionId },
  )
  if (op.entity !== 'task_action') throw new Error('Unexpected task change.')
  const changedTasks = operations.flatMap(({ entity, entityId }) =>
    entity === 'entity' ? entityId : [],
  )
  if (edit) await holdBehindEdit(ctx, [op], edit)
  else await holdWithRowsWaitingForAnEdit(ctx, [taskId, ...changedTasks], [op])
  await saveTaskActionSnapshot(ctx.tx, op, ctx.userId, changes)
}

/** What the parts of one action have in common. */
export function innerStamp(ctx: WriteContext) {
  return { op: 'upsert', opId: ctx.newId(), clientUpdatedAt: ctx.now } as const
}
