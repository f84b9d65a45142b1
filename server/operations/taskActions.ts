import { readableZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { TaskDocumentReceipt } from '@fendles/core/wire/taskReceipts'
import { tickBoxes } from '../notes/taskReceipts'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import { finishListsOf } from './listStates'
import { noteOf } from './noteOf'
import { changedTimes } from './noteOperations'
import { type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { followTaskState } from './repeatTasks'
import { applyThing } from './thingOperations'

type TaskAction = OpOf<'task_action'>

/**
 * Ticks tasks and the boxes of their lines: all of it, or nothing if one of them was changed
 * elsewhere. The first tick stands then, as what follows from it, such as the next task of a repeat,
 * may have been seen already.
 */
export function applyTaskAction(arrived: OperationContext, action: TaskAction): Outcome {
  const { zone, operations } = action.payload
  // A tick may come only after a flight: the day is that of the place where it was made.
  const context = zone ? { ...arrived, zone: () => readableZone(zone) } : arrived
  const taskOps = operations.filter((op) => op.entity === 'entity')
  const before = taskOps.map(({ entityId: id }) => ({ id, task: context.rows.find(things, id) }))
  for (const op of taskOps) {
    // Devices know the ticks of one action by the action's own id.
    if (applyThing(context, { ...op, opId: action.opId }) === STALE) {
      throw new Refusal(THING_CHANGED_CODE, 'One of these tasks was deleted on another device.')
    }
  }
  // Only now, as subtasks that were ticked with their task come along open.
  const repeating = repeatingOf(context, before)
  for (const { id, task } of before) if (repeating.has(id)) followTaskState(context, id, task)
  const ticked = before.filter(({ task }) => task?.state !== 'done').map(({ id }) => id)
  finishListsOf(context, ticked)
  return { result: 'applied', taskDocuments: tickNotes(context, action) }
}

/** Whoever ticks a thousand lines at once shouldn't have each read again to find that it doesn't repeat. */
function repeatingOf(
  { rows }: OperationContext,
  tasks: readonly { id: ThingId }[],
): ReadonlySet<string> {
  const ids = JSON.stringify(tasks.map(({ id }) => id))
  return new Set(
    rows.idsWhere(things, Sql`"recurrence" IS NOT NULL AND "id" ${IS_ONE_OF_SQL}`, ids),
  )
}

/** Also in notes that the device didn't tick, so that tasks and texts always agree. */
function tickNotes(
  context: OperationContext,
  { opId: actionId, payload }: TaskAction,
): TaskDocumentReceipt[] {
  const taskIds = tasksOf(payload)
  const ticked = payload.operations.flatMap((op) => {
    const { contentBase: before, content: after } = op.entity === 'item' ? op.payload : {}
    if (before == null || after === undefined) return []
    // A tick is no reason to bring a deleted note back.
    const note = noteOf(context, op.entityId)
    const row = changedTimes(context, note)
    return tickBoxes(context, note, { actionId, taskIds, seen: { before, after }, row })
  })
  const others = notesWithLinesOf(context, taskIds)
    .filter((id) => !ticked.some(({ noteId }) => noteId === id))
    .map((id) => tickBoxes(context, noteOf(context, id), { actionId, taskIds }))
  return [...ticked, ...others.filter(({ boxes }) => boxes.length > 0)]
}

/**
 * The words with a tick come before the tick itself. When that is refused, its boxes have to show the
 * tasks as they are: the server would take them for new ticks once the note is quiet.
 */
export function takeBackTicks(context: OperationContext, { opId, payload }: TaskAction): void {
  const taskIds = tasksOf(payload)
  for (const id of notesWithLinesOf(context, taskIds)) {
    tickBoxes(context, noteOf(context, id), { actionId: opId, taskIds })
  }
}

function tasksOf({ operations }: TaskAction['payload']): ThingId[] {
  return operations.flatMap(({ entity, entityId }) => (entity === 'entity' ? entityId : []))
}

function notesWithLinesOf({ rows }: OperationContext, taskIds: readonly ThingId[]): string[] {
  const lines = Sql`"entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL AND "anchor_text" IS NOT NULL`
  const links = rows.where(thingLinks, lines, JSON.stringify(taskIds))
  return [...new Set(links.map((link) => link.item_id))].filter(
    (id) => rows.find(notes, id)?.deleted_at === null,
  )
}
