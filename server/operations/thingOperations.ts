import type { EventTimes } from '@fendles/core/events/eventTimes'
import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import type { ThingId } from '@fendles/core/ids/recordId'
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
import { catchUpWithSeries, followSeries, isDeletedSince, ownFieldsAfter } from './eventSeries'
import { mergeLine } from './mergeLine'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { settleDetails } from './settleDetails'
import { hasLineAgain, settleTaskLine, wentWithLine } from './settleTaskLine'
import { isChangedSince } from './thingChanges'
import { deleteThing, restoreThing, restoreThings } from './thingDeletion'
import { expectThing } from './thingExpectation'
import { type Thing, thingOf } from './thingOf'
import { countsNothing, settleTimesMade } from './timesMade'

type ThingOp = OpOf<'entity'>

export function applyThing(context: OperationContext, op: ThingOp): Outcome {
  const { rows } = context
  if (op.op === 'upsert' && op.payload.seriesTimes) {
    return addDate(context, op.entityId, op.payload, op.payload.seriesTimes)
  }
  const thing = rows.find(things, op.entityId)
  if (op.op === 'delete') return thing ? applyDelete(context, thing, op) : APPLIED
  const { payload } = op
  if (!thing && payload.kind !== undefined) {
    createThing(context, op.entityId, { ...payload, kind: payload.kind })
    followSeries(context, op.entityId)
    return APPLIED
  }
  const found = thing ?? thingOf(rows, op.entityId)
  if (found.deleted_at !== null) {
    // What is left was made before the delete, or changes nothing that would bring the thing back. The
    // line of a task may have been moved where this was done: then the task comes back with it.
    if (Object.keys(payload).length === 0) restoreThing(context, found.id)
    else if (!wentWithLine(rows, found)) return STALE
  }
  // Two devices may save one place of the map. The first is kept, with the name that it has by now.
  if (countsNothing(context, payload) || payload.kind === 'place') return STALE
  const change = settleDetails(found, settleTimesMade(found, payload))
  if (change.expectedFields) expectThing(found, change.expectedFields, change)
  changeThing(context, found, change, op.opId)
  // What it has no longer of its own, the device gave it by the series that it knew.
  if (payload.overridden) catchUpWithSeries(context, found.id)
  followSeries(context, found.id, found)
  return APPLIED
}

/** A task goes with its line in any case: the words of the note say whether that is there. */
function applyDelete(
  context: OperationContext,
  thing: Thing,
  { payload }: Extract<ThingOp, { op: 'delete' }>,
): Outcome {
  if (thing.deleted_at !== null) return APPLIED
  if (payload.withLine || !isChangedSince(context, thing)) {
    deleteThing(context, thing.id)
    return APPLIED
  }
  // The device may have ended its links by themselves.
  restoreThings(context, [thing.id], context.madeAt)
  return STALE
}

/** Gives a date of a series its own row. What the device changes there comes after. */
function addDate(
  context: OperationContext,
  id: ThingId,
  payload: ThingPatch,
  seriesTimes: EventTimes,
): Outcome {
  const { rows } = context
  const stored = rows.find(things, id)
  // Another device did the same.
  if (stored?.deleted_at === null) return APPLIED
  if (isDeletedSince(context, id) || isDeletedSince(context, payload.occurrenceOf)) return STALE
  if (stored) rows.remove(things, id)
  createThing(context, id, { ...payload, kind: 'event' })
  catchUpWithSeries(context, id, seriesTimes)
  return APPLIED
}

function createThing(
  { rows, now, madeAt }: OperationContext,
  id: ThingId,
  payload: ThingPatch & { kind: ThingKind },
): void {
  const { kind, name = '' } = payload
  refuseWrongValues(kind, payload)
  const isOneOfItsName = kind !== 'task' && kind !== 'event'
  rows.insert(things, {
    ...fieldColumns(payload),
    id,
    kind,
    name,
    normalized_name: isOneOfItsName
      ? identityKeyOf(kind, name, payload.attributes)
      : uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    created_at: madeAt,
    updated_at: now,
  })
}

/**
 * Names merge where they can. Of two values of any other field the one that arrives last counts, and
 * the other is gone, unless the device said what it expects there: then its change is refused.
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
  const name = renamed(context, thing, payload)
  rows.update(things, thing.id, {
    ...fieldColumns(payload),
    // Has an operation of its own. Writing it would also write most indexes anew.
    kind: undefined,
    name,
    overridden: ownFieldsAfter(thing, payload),
    normalized_name:
      name === undefined
        ? undefined
        : identityKeyAfterRename({ currentKey: thing.normalized_name, name }),
    name_status: name === undefined ? undefined : 'corrected',
    // Devices tell by it whether a task is still as their last tick left it.
    state_change_id: kind === 'task' && payload.state !== undefined ? changeId : undefined,
    updated_at: now,
  })
}

function fieldColumns({ attributes, ...fields }: ThingPatch) {
  const given = attributes && { attributes: attributesForWrite(attributes) }
  return columnsOf(things, { ...fields, ...given })
}

/**
 * A name may have changed elsewhere since the one that the device knew. If the two don't go together,
 * this one counts: the person who wrote it has it before their eyes, and would see it change back.
 */
function renamed(
  context: OperationContext,
  { name: stored }: Thing,
  { name: wanted, replacesName: base }: ThingPatch,
): string | undefined {
  if (wanted === undefined || base === undefined) return wanted
  return mergeLine(context, { base, stored, wanted }) ?? wanted
}

function refuseWrongValues(kind: ThingKind, { name = '', state = null }: ThingPatch): void {
  // All that somebody typed as a task is its name, and is nowhere else.
  if (kind !== 'task' && name.length > NAME_MAX_LENGTH) {
    const message = `A name can have up to ${NAME_MAX_LENGTH} characters.`
    throw new Refusal(NOT_VALID_CODE, message)
  }
  if (!isLegalThingState(kind, state)) {
    throw new Refusal(NOT_VALID_CODE, 'That status does not apply here.')
  }
}

/** Links a note with a thing, or ends the link. */
export function applyThingLink(context: OperationContext, op: OpOf<'item_entity'>): Outcome {
  const { rows, now, madeAt } = context
  const note = noteOf(context, op.entityId)
  const { entityId: thingId } = op.payload
  const id = pairId(note.id, thingId)
  if (op.op === 'delete') {
    rows.update(thingLinks, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const there = rows.find(thingLinks, id)
  const { entityId: _, isBack, ...anchor } = settleTaskLine(context, there, op.payload)
  rows.save(thingLinks, {
    ...columnsOf(thingLinks, anchor),
    id,
    item_id: note.id,
    entity_id: thingOf(rows, thingId).id,
    created_by: (isBack && there?.created_by) || 'user',
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
  if (hasLineAgain(context, note.id, op.payload)) restoreThing(context, thingId)
  return APPLIED
}
