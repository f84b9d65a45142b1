import type { EventTimes } from '@fendles/core/events/eventTimes'
import type { ThingId } from '@fendles/core/ids/recordId'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { things } from '@fendles/core/schema/things'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import {
  identityKeyAfterRename,
  identityKeyOf,
  uniqueIdentityKey,
} from '@fendles/core/things/identityKeys'
import { type ThingKind, thingKindSchema } from '@fendles/core/things/thingKinds'
import { isLegalThingState } from '@fendles/core/things/thingStates'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import {
  inheritFromSeries,
  isDeletedSince,
  ownFieldsAfter,
  updateStoredOccurrences,
} from './eventSeries'
import { reopenListOf } from './listStates'
import { mergeAttributes } from './mergeAttributes'
import { mergeLine } from './mergeLine'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { updateNextTask } from './repeatTasks'
import { hasLineAgain, settleTaskLine, wentWithLine } from './settleTaskLine'
import { isChangedSince, restoreTogether } from './thingChanges'
import { deleteThing, restoreThing, restoreWithSubtasks } from './thingDeletion'
import { expectThing } from './thingExpectation'
import { type Thing, thingOf } from './thingOf'
import { isAlreadyCounted, mergeTimesMade } from './timesMade'

type ThingOp = OpOf<'entity'>

export function applyThing(context: OperationContext, op: ThingOp): Outcome {
  const { rows } = context
  if (op.op === 'upsert' && op.payload.seriesTimes) {
    return addOccurrence(context, op.entityId, op.payload, op.payload.seriesTimes)
  }
  const thing = rows.find(things, op.entityId)
  if (op.op === 'delete') return thing ? applyDelete(context, thing, op) : APPLIED
  const { payload } = op
  if (!thing && payload.kind !== undefined) {
    createThing(context, op.entityId, { ...payload, kind: payload.kind })
    // Reopens a task that another device has completed since this subtask was added. But a subtask that was added to a
    // done task leaves it done.
    const made = thingOf(rows, op.entityId)
    if (made.state !== 'done') reopenListOf(context, { ...made, state_at: context.madeAt })
    updateStoredOccurrences(context, op.entityId)
    return APPLIED
  }
  const existingThing = thing ?? thingOf(rows, op.entityId)
  if (existingThing.deleted_at !== null) {
    // An empty change is a request to restore the thing. A task that was deleted with its checklist line can still be
    // changed, because it returns if the line does.
    if (Object.keys(payload).length === 0) restoreTogether(context, existingThing)
    else if (!wentWithLine(rows, existingThing)) return STALE
  }
  if (isAlreadyCounted(context, payload)) return STALE
  // Another device has already saved this place. Its current name is kept.
  if (payload.kind === 'place') return STALE
  // If the task of a checklist line exists when a device creates it, the server or another device has already made it
  // from the same line, and somebody may have ticked it since. The tick stays, and later ticks on this device are accepted.
  const { state: _, stateAt: __, ...unticked } = payload
  const fields = payload.kind === 'task' ? unticked : payload
  const change = mergeAttributes(existingThing, mergeTimesMade(existingThing, fields))
  if (change.expectedFields) expectThing(existingThing, change.expectedFields, change)
  changeThing(context, existingThing, change, op.opId)
  // Fields that are no longer overridden get the current values of the series, because the device
  // may have sent older ones.
  if (payload.overridden) inheritFromSeries(context, existingThing.id)
  updateStoredOccurrences(context, existingThing.id, existingThing)
  return APPLIED
}

/**
 * Deletes a thing unless somebody changed it later. A task whose line was deleted is always deleted, because the text
 * of the note decides.
 */
function applyDelete(
  context: OperationContext,
  thing: Thing,
  { payload }: Extract<ThingOp, { op: 'delete' }>,
): Outcome {
  // If the server has already deleted the task with its line, restore it first. The deletion below
  // then stores the device's time, which the device needs to restore the task with its line.
  if (payload.withLine && wentWithLine(context.rows, thing)) restoreThing(context, thing.id)
  else if (thing.deleted_at !== null) return APPLIED
  if (payload.withLine || !isChangedSince(context, thing.id)) {
    deleteThing(context, thing.id)
    return APPLIED
  }
  // The thing stays, so restore its links and subtasks if separate operations have deleted them.
  restoreWithSubtasks(context, thing.id, context.madeAt)
  return STALE
}

/** Creates a row for one occurrence of a series. Other operations then change that row. */
function addOccurrence(
  context: OperationContext,
  id: ThingId,
  payload: ThingPatch,
  seriesTimes: EventTimes,
): Outcome {
  const { rows } = context
  const stored = rows.find(things, id)
  // Another device has already added this occurrence.
  if (stored?.deleted_at === null) return APPLIED
  if (isDeletedSince(context, id) || isDeletedSince(context, payload.occurrenceOf)) return STALE
  if (stored) rows.remove(things, id)
  createThing(context, id, { ...payload, kind: 'event' })
  inheritFromSeries(context, id, seriesTimes)
  return APPLIED
}

function createThing(
  { rows, now, madeAt }: OperationContext,
  id: ThingId,
  payload: ThingPatch & { kind: ThingKind },
): void {
  const { kind, name = '' } = payload
  refuseWrongValues(kind, payload)
  // Most things are recognized by their name or address, but several tasks and events can have the same name.
  const hasUniqueName = kind !== 'task' && kind !== 'event'
  rows.insert(things, {
    ...fieldColumns(payload),
    id,
    kind,
    name,
    normalized_name: hasUniqueName
      ? identityKeyOf(kind, name, payload.attributes)
      : uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    created_at: madeAt,
    updated_at: now,
  })
}

/**
 * Merges changes to the name if possible. For other fields, the value that arrives last wins, unless the device sent
 * `expectedFields`: then conflicting changes are refused.
 */
function changeThing(
  context: OperationContext,
  thing: Thing,
  payload: ThingPatch,
  changeId: string,
): void {
  const { rows, now } = context
  const kind = thingKindSchema.parse(thing.kind)
  refuseWrongValues(kind, payload)
  const name = mergedName(context, thing, payload)
  rows.update(things, thing.id, {
    ...fieldColumns(payload),
    // Changing the kind is a separate operation. Writing the column here would also update most indexes.
    kind: undefined,
    name,
    overridden: ownFieldsAfter(thing, payload),
    normalized_name:
      name === undefined
        ? undefined
        : identityKeyAfterRename({ currentKey: thing.normalized_name, name }),
    name_status: name === undefined ? undefined : 'corrected',
    // Devices use this to tell whether a task's state is still the one they last set.
    state_change_id: kind === 'task' && payload.state !== undefined ? changeId : undefined,
    updated_at: now,
  })
  // Skip tasks that don't repeat, because people may tick a thousand lines at once.
  if (payload.recurrence ?? thing.recurrence) updateNextTask(context, thing)
}

function fieldColumns({ attributes, ...fields }: ThingPatch) {
  const given = attributes && { attributes: attributesForWrite(attributes) }
  return columnsOf(things, { ...fields, ...given })
}

/**
 * If two names can't be merged, the new one wins, because the person who typed it would otherwise see it change back.
 */
function mergedName(
  context: OperationContext,
  { name: stored }: Thing,
  { name: wanted, replacesName: base }: ThingPatch,
): string | undefined {
  if (wanted === undefined || base === undefined) return wanted
  return mergeLine(context, { base, stored, wanted }) ?? wanted
}

function refuseWrongValues(kind: ThingKind, { name = '', state = null }: ThingPatch): void {
  // Everything that somebody typed as a task is in its name, so its length isn't limited.
  if (kind !== 'task' && name.length > NAME_MAX_LENGTH) {
    const message = `A name can have up to ${NAME_MAX_LENGTH} characters.`
    throw new Refusal(NOT_VALID_CODE, message)
  }
  if (!isLegalThingState(kind, state)) {
    throw new Refusal(NOT_VALID_CODE, 'That status does not apply here.')
  }
}

export function applyThingLink(context: OperationContext, op: OpOf<'item_entity'>): Outcome {
  const { rows, now, madeAt } = context
  const note = noteOf(context, op.entityId)
  const { entityId: thingId } = op.payload
  const id = pairId(note.id, thingId)
  if (op.op === 'delete') {
    rows.update(thingLinks, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const stored = rows.find(thingLinks, id)
  const thing = thingOf(rows, thingId)
  const { entityId: _, isBack, ...anchor } = settleTaskLine(context, stored, op.payload)
  rows.save(thingLinks, {
    ...columnsOf(thingLinks, anchor),
    id,
    item_id: note.id,
    entity_id: thing.id,
    // An undo sets `isBack`, and the link keeps its original author.
    created_by: (isBack && stored?.created_by) || 'user',
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
  if (hasLineAgain(context, note.id, op.payload)) restoreThing(context, thingId)
  // Another device may have completed the checklist before it got this line.
  if (!stored && op.payload.lineChar && thing.state !== 'done') reopenListOf(context, thing)
  return APPLIED
}
