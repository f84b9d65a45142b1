import { readableZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { lastOfEach } from '@fendles/core/values/lastOfEach'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { TaskDocumentReceipt } from '@fendles/core/wire/taskReceipts'
import { tickBoxes } from '../notes/taskReceipts'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import { finishListsOf, reopenListOf, reopenUnfinishedLists } from './listStates'
import { noteOf } from './noteOf'
import { type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { thingOf } from './thingOf'
import { applyThing } from './thingOperations'

type TaskAction = OpOf<'task_action'>

/**
 * Ticks or unticks tasks. If one of them was changed elsewhere, none is ticked or unticked: the
 * earlier change wins, because people may already have seen its consequences, such as the next
 * repeating task.
 */
export function applyTaskAction(arrived: OperationContext, action: TaskAction): Outcome {
  const { zone, operations } = action.payload
  // Use the time zone where the person ticked the task. The operation may only arrive after they have travelled.
  const context = zone ? { ...arrived, zone: () => readableZone(zone) } : arrived
  const taskOps = operations.filter((op) => op.entity === 'entity')
  const before = taskOps.map(({ entityId: id }) => ({ id, task: context.rows.find(things, id) }))
  for (const op of taskOps) {
    // Devices store the action's id as `state_change_id` of each ticked task, so store it too.
    if (applyThing(context, { ...op, opId: action.opId }) === STALE) {
      throw new Refusal(THING_CHANGED_CODE, 'One of these tasks was deleted on another device.')
    }
  }
  const ticked = before.filter(({ task }) => task?.state !== 'done').map(({ id }) => id)
  finishListsOf(context, ticked)
  reopenUnfinishedLists(context, ticked)
  // A device reopens the lists that it knows to be done. It may not know that this one is, because another device has
  // deleted the unfinished lines.
  for (const { task } of before) {
    if (task?.state === 'done' && thingOf(context.rows, task.id).state !== 'done')
      reopenListOf(context, task)
  }
  return { result: 'applied', taskDocuments: tickNotes(context, action) }
}

/**
 * Updates the checkboxes in all notes with these tasks, including notes that the device didn't change. Returns what has
 * changed in each note.
 */
function tickNotes(
  context: OperationContext,
  { opId: actionId, payload }: TaskAction,
): TaskDocumentReceipt[] {
  const taskIds = tasksOf(payload)
  const noteOps = payload.operations.filter((op) => op.entity === 'item')
  const ticked = lastOfEach(noteOps, ({ entityId }) => entityId).flatMap((op) => {
    const { contentBase: before, content: after } = op.payload
    if (before == null || after === undefined) return []
    // Unlike other edits, ticking a task doesn't restore a deleted note.
    const note = noteOf(context, op.entityId)
    const row = { updated_at: context.now }
    return tickBoxes(context, note, { actionId, taskIds, seen: { before, after }, row })
  })
  const others = notesWithLinesOf(context, taskIds)
    .filter((id) => !ticked.some(({ noteId }) => noteId === id))
    .map((id) => tickBoxes(context, noteOf(context, id), { actionId, taskIds }))
  return [...ticked, ...others.filter(({ boxes }) => boxes.length > 0)]
}

/**
 * Resets checkboxes after a tick was refused. The changed text arrives before the tick itself, and the server would
 * otherwise treat the ticked boxes as new ticks later.
 */
export function resetCheckboxes(context: OperationContext, { opId, payload }: TaskAction): void {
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
