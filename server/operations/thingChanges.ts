import type { ThingId } from '@fendles/core/ids/recordId'
import { isRecipeChoice } from '@fendles/core/recipes/records/recipeContext'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { thing_changes } from '../storage/serverTables'
import { restoreNoteOfTask } from './noteDeletion'
import type { ChangeContext, OpOf } from './outcome'
import { wentWithLine } from './settleTaskLine'
import { restoreWithSubtasks } from './thingDeletion'
import type { Thing } from './thingOf'

// If one device deletes a thing and another one changes it, the later action wins, according to the devices' clocks. If
// arrival time decided, a device that was offline could delete newer work.

/** Restores a deleted thing if the operation is a later change. */
export function restoreChangedThing(context: ChangeContext, op: OutboxOp): void {
  const { rows, madeAt } = context
  const thing = thingChangedBy(context, op)
  if (!thing?.deleted_at || thing.deleted_at > madeAt) return
  // Changes with `expectedFields`, such as a new due date, don't restore a task that was deleted with its checklist
  // line. The task returns with the line.
  const hasExpectation = op.entity === 'entity' && 'expectedFields' in op.payload
  if (hasExpectation && wentWithLine(rows, thing)) return
  // If the change moves a task to another list, or out of its list, the old list stays deleted.
  const newListId = op.entity === 'entity' ? newListOf(op) : undefined
  const moved = newListId === undefined ? thing : { ...thing, parent_entity_id: newListId }
  restoreTogether(context, moved)
}

function newListOf({ op, payload }: OpOf<'entity'>): ThingId | null | undefined {
  return op === 'upsert' ? payload.parentEntityId : undefined
}

/**
 * Restores a thing with everything that was deleted at the same time. A subtask is only shown with its list, an
 * occurrence with its series and a task with a note, so these are restored too.
 */
export function restoreTogether(context: ChangeContext, thing: Thing): void {
  // Two devices can make two tasks each other's subtasks.
  const restored = new Set<ThingId>()
  let whole = thing
  for (let next: Thing | undefined = thing; next && !restored.has(next.id); ) {
    if (next.deleted_at) restoreWithSubtasks(context, next.id, next.deleted_at)
    restored.add(next.id)
    whole = next
    next = context.rows.findAll(things, parentIds(next))[0]
  }
  if (whole.kind === 'task') restoreNoteOfTask(context, whole.id)
}

export function recordThingChange(context: ChangeContext, op: OutboxOp): void {
  const { rows, now, madeAt } = context
  const thing = thingChangedBy(context, op)
  if (!thing) return
  // If a device's clock is ahead, `madeAt` is in the future and would block deletions until then.
  const isAhead = madeAt > now
  const changedAt = isAhead ? now : madeAt
  for (const id of [thing.id, ...parentIds(thing)]) {
    const lastChange = rows.find(thing_changes, id)?.changed_at ?? ''
    if (lastChange < changedAt) rows.save(thing_changes, { id, changed_at: changedAt })
  }
}

/**
 * Whether a thing, one of its subtasks or one of its occurrences was changed after `madeAt`, the
 * time of the deletion.
 */
export function isChangedSince({ rows, madeAt }: ChangeContext, id: ThingId): boolean {
  const lastChange = rows.find(thing_changes, id)?.changed_at ?? ''
  return lastChange > madeAt
}

function parentIds({ parent_entity_id: listId, occurrence_of: seriesId }: Thing): ThingId[] {
  return [listId, seriesId].filter((id) => id !== null)
}

function thingChangedBy({ rows }: ChangeContext, op: OutboxOp): Thing | undefined {
  switch (op.entity) {
    case 'entity': {
      if (op.op === 'delete') return undefined
      const { seriesTimes, occurrenceOf, parentEntityId } = op.payload
      // A new occurrence or subtask may not have a row yet, so use its series or list.
      const thing =
        rows.find(things, (seriesTimes && occurrenceOf) ?? op.entityId) ??
        rows.find(things, parentEntityId ?? '')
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

/** Fields that don't count as a change of the thing itself, such as its position in a list. */
const IGNORED_FIELDS = ['listSortKey', 'sortKey', 'origin', 'hiddenInFendles', 'expectedFields']
const IGNORED_TASK_FIELDS = [...IGNORED_FIELDS, 'state', 'stateAt']

/** An operation without any fields restores the thing, so it counts as a change. */
function changesThing(rows: ChangeContext['rows'], { id, kind }: Thing, fields: string[]): boolean {
  const ignored = kind === 'task' ? IGNORED_TASK_FIELDS : IGNORED_FIELDS
  if (fields.length > 0 && fields.every((field) => ignored.includes(field))) return false
  // Updates copied from a phone's calendar contain `expectedFields`, and don't count as changes.
  const mayBeFromCalendar = kind === 'event' && fields.includes('expectedFields')
  return !mayBeFromCalendar || rows.idsWhere(synced_records, Sql`"local_id" = ?`, id).length === 0
}
