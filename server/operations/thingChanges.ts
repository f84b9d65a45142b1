import type { ThingId } from '@fendles/core/ids/recordId'
import { isRecipeChoice } from '@fendles/core/recipes/records/recipeContext'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { thing_changes } from '../storage/serverTables'
import type { ChangeContext } from './outcome'
import { wentWithLine } from './settleTaskLine'
import { restoreThings } from './thingDeletion'
import type { Thing } from './thingOf'

// Where one device deletes a thing and another one changes it, the later of both counts, by the devices'
// clocks. By arrival, one that was offline would take the newer work of the others along.

/**
 * Brings back a thing that was deleted before somebody changed it who didn't know of the delete: as a
 * whole, with the list or series that it belongs to.
 */
export function bringBackChanged(context: ChangeContext, op: OutboxOp): void {
  const { rows, madeAt } = context
  const thing = thingChangedBy(context, op)
  if (!thing?.deleted_at || thing.deleted_at > madeAt) return
  // A task whose line is gone comes back with a line only, by which it gets its name.
  const isUnaware = op.entity === 'entity' && 'expectedFields' in op.payload
  if (isUnaware && wentWithLine(rows, thing)) return
  const [wholeId = thing.id] = owners(thing)
  const wentAlong = Sql`"deleted_at" = ? AND ? IN ("id", "parent_entity_id")`
  const ids = rows.idsWhere(things, wentAlong, thing.deleted_at, wholeId)
  restoreThings(context, ids, thing.deleted_at)
}

/** Notes down when somebody changed the thing that an operation is about. */
export function noteThingChanged(context: ChangeContext, op: OutboxOp): void {
  const { rows, now, madeAt } = context
  const thing = thingChangedBy(context, op)
  if (!thing) return
  // A clock that runs ahead mustn't keep others from deleting the thing for as long.
  const isAhead = madeAt > now
  const changedAt = isAhead ? now : madeAt
  for (const id of [thing.id, ...owners(thing)]) {
    const known = rows.find(thing_changes, id)?.changed_at ?? ''
    if (known < changedAt) rows.save(thing_changes, { id, changed_at: changedAt })
  }
}

/** Whether somebody changed a thing, or what it belongs to, after a delete that comes only now. */
export function isChangedSince({ rows, madeAt }: ChangeContext, thing: Thing): boolean {
  const changes = rows.findAll(thing_changes, [thing.id, ...owners(thing)])
  return changes.some(({ changed_at }) => changed_at > madeAt)
}

/** The list that a task is on, and the series of a date: they stay or go together. */
function owners({ parent_entity_id: listId, occurrence_of: seriesId }: Thing): ThingId[] {
  return [listId, seriesId].filter((id) => id !== null)
}

function thingChangedBy({ rows }: ChangeContext, op: OutboxOp): Thing | undefined {
  switch (op.entity) {
    case 'entity': {
      if (op.op === 'delete') return undefined
      const { seriesTimes, occurrenceOf } = op.payload
      // A date gets its row only now.
      const thing = rows.find(things, (seriesTimes && occurrenceOf) ?? op.entityId)
      return thing && changesThing(rows, thing, Object.keys(op.payload)) ? thing : undefined
    }
    case 'entity_kind':
      return rows.find(things, op.entityId)
    case 'entity_category':
      return op.op === 'upsert' ? rows.find(things, op.entityId) : undefined
    case 'recipe_record':
      return op.payload.content.kind === 'timer'
        ? undefined
        : rows.find(things, op.payload.recipeId)
    case 'recipe_action': {
      const isChoice = isRecipeChoice(op.payload) || op.payload.legacyAdoption
      return isChoice ? undefined : rows.find(things, op.payload.recipeId)
    }
    default:
      return undefined
  }
}

/** What says nothing of the thing itself: where it stands on a list, and who wrote it. */
const BESIDE = ['listSortKey', 'sortKey', 'origin', 'hiddenInFendles', 'expectedFields']
const BESIDE_A_TASK = [...BESIDE, 'state', 'stateAt']

/** No field at all brings the thing back. */
function changesThing(rows: ChangeContext['rows'], { id, kind }: Thing, fields: string[]): boolean {
  const beside = kind === 'task' ? BESIDE_A_TASK : BESIDE
  if (fields.length > 0 && fields.every((field) => beside.includes(field))) return false
  // A phone that read its calendar says what it expects here, as a person does only of a place in words.
  const mayBeRead = kind === 'event' && fields.includes('expectedFields')
  return !mayBeRead || rows.idsWhere(synced_records, Sql`"local_id" = ?`, id).length === 0
}
