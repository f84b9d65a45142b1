import { entity_categories, item_categories } from '@fendles/client/schema/fendleTables'
import { items } from '@fendles/client/schema/items'
import { pairId } from '@fendles/client/schema/pairId'
import { shared_fendle_suggestions } from '@fendles/client/schema/suggestionTables'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { columnsOf } from './columnsOf'
import { fendleToFileOn, keptFendleId, liveFendle } from './fendleTwins'
import { fendlesOfNote, fileNote, raiseMembershipRevision, takeNoteOff } from './noteFilings'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'
import { thingOf } from './thingOf'

export function applyNoteFiling(context: OperationContext, op: OpOf<'item_category'>): Outcome {
  const { id: noteId } = noteOf(context, op.entityId)
  const { categoryId, assignedBy: by = 'user' } = op.payload
  if (op.op === 'upsert') {
    fileNote(context, { noteId, fendleId: fendleToFileOn(context.rows, categoryId).id, by })
  } else {
    const fendleId = keptFendleId(context.rows, categoryId)
    if (!fendlesOfNote(context, noteId).includes(fendleId)) return APPLIED
    takeNoteOff(context, noteId, fendleId)
  }
  return { ...APPLIED, membershipRevision: raiseMembershipRevision(context, noteId) }
}

export function applyThingFiling(context: OperationContext, op: OpOf<'entity_category'>): Outcome {
  const { rows, now, madeAt } = context
  const { categoryId, assignedBy = 'user' } = op.payload
  if (op.op === 'delete') {
    const id = pairId(op.entityId, keptFendleId(rows, categoryId))
    rows.update(entity_categories, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const thing = thingOf(rows, op.entityId)
  const fendle = fendleToFileOn(rows, categoryId)
  rows.save(entity_categories, {
    id: pairId(thing.id, fendle.id),
    entity_id: thing.id,
    category_id: fendle.id,
    assigned_by: assignedBy,
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
  return APPLIED
}

/** The person put right what was read in a note or chosen for it, so AI leaves it alone from now on. */
export function applyCorrection(context: OperationContext, op: OpOf<'correction'>): Outcome {
  const { payload } = op
  const note = noteOf(context, payload.itemId)
  const outcome = payload.field === 'categories' ? moveNote(context, note.id, payload) : APPLIED
  context.rows.update(items, note.id, {
    ...(payload.field === 'due_at' || payload.field === 'location'
      ? columnsOf(items, payload.newValue)
      : {}),
    classification_status: payload.field === 'skip_confirm' ? 'classified' : 'corrected',
    classification_is_guess: payload.field === 'categories' ? false : undefined,
    client_updated_at: context.madeAt,
    updated_at: context.now,
  })
  return outcome
}

type Move = Extract<OpOf<'correction'>['payload'], { field: 'categories' }>

/**
 * Compares the fendles themselves, not the revision: while a device is offline, each of its own
 * moves would make the next one look outdated.
 */
function moveNote(context: OperationContext, noteId: string, move: Move): Outcome {
  const { rows } = context
  const kept = (ids: string[]) => [...new Set(ids.map((id) => keptFendleId(rows, id)))]
  const current = fendlesOfNote(context, noteId)
  const wanted = kept(move.newValue)
  const expected = move.expectedCategoryIds && kept(move.expectedCategoryIds)
  const membershipRevision = rows.find(items, noteId)?.membership_revision ?? 0
  const state = { currentCategoryIds: current, membershipRevision }
  if (expected && !isSameSet(current, expected) && !isSameSet(current, wanted)) {
    const message = 'This note’s fendles were changed on another device.'
    throw new Refusal(FENDLES_CHANGED_CODE, message, state)
  }
  if (wanted.some((id) => !current.includes(id) && !liveFendle(rows, id))) {
    const message = 'A fendle of this move is no longer in your library.'
    throw new Refusal(FENDLE_NOT_FOUND_CODE, message, state)
  }
  for (const id of current) if (!wanted.includes(id)) takeNoteOff(context, noteId, id)
  for (const fendleId of wanted) {
    if (!current.includes(fendleId)) fileNote(context, { noteId, fendleId, by: 'user' })
    else rows.update(item_categories, pairId(noteId, fendleId), { assigned_by: 'user' })
  }
  return { ...APPLIED, membershipRevision: raiseMembershipRevision(context, noteId) }
}

function isSameSet(a: string[], b: string[]): boolean {
  return a.length === b.length && a.every((id) => b.includes(id))
}

/** What the person said to the idea of putting a note on a shared fendle. */
export function applyFendleSuggestionDecision(
  { rows, madeAt }: OperationContext,
  op: OpOf<'fendle_suggestion_decision'>,
): Outcome {
  const { categoryId, decision } = op.payload
  const changes = decision === 'dismissed' ? { dismissed_at: madeAt } : { taken_at: null }
  rows.update(shared_fendle_suggestions, pairId(op.entityId, categoryId), changes)
  return APPLIED
}
