import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { NO_TASK_DAY, oldFieldsFromDay, type TaskDay } from '@fendles/core/tasks/taskDay'
import type { TaskState } from '@fendles/core/tasks/tickPlan'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import type { WriteContext } from '../runWrite'

type NewTask = {
  /** For tasks that must get the same id on every device. */
  id?: ThingId
  name: string
  state?: TaskState
  parentId?: ThingId | null
  sortKey?: string | null
  convertedFromId?: ThingId
  /** `zone` is the person's time zone. */
  due?: { day: TaskDay; recurrence: string | null; zone: string }
}

/** Doesn't link the task to a note. */
export async function insertTask(ctx: WriteContext, task: NewTask): Promise<ThingId> {
  const { id = ctx.newId(), name, state = 'open', parentId, sortKey, convertedFromId, due } = task
  const { dueOn, dueTime, dueZone } = due?.day ?? NO_TASK_DAY
  const facts = { name, kind: 'task', state, origin: 'person' } as const
  const stateAt = state === 'done' ? ctx.now : null
  // A deleted task may already have this id. The new task then replaces it.
  await ctx.upsert(things, {
    ...facts,
    id,
    normalized_name: uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    state_at: stateAt,
    parent_entity_id: parentId,
    sort_key: sortKey,
    converted_from_id: convertedFromId,
    due_on: dueOn,
    due_time: dueTime,
    due_zone: dueZone,
    recurrence: due?.recurrence,
    created_at: ctx.now,
    updated_at: ctx.now,
    deleted_at: null,
  })
  const payload = {
    ...facts,
    stateAt,
    parentEntityId: parentId ?? undefined,
    sortKey: sortKey ?? undefined,
    convertedFromId,
    ...(due && dueFields(due)),
  }
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
  return id
}

function dueFields({ day, recurrence, zone }: NonNullable<NewTask['due']>) {
  const { dueAt, dueAllDay, scheduledFor } = oldFieldsFromDay(day, zone)
  return { ...day, dueAt, dueAllDay, scheduledFor, recurrence: recurrence ?? undefined }
}
