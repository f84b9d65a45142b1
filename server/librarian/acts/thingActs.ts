import { dayKeyInZone } from '@fendles/core/dates/zones'
import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { repeatAfterMove } from '@fendles/core/tasks/repeatAfterMove'
import { oldFieldsFromDay, type TaskDay } from '@fendles/core/tasks/taskDay'
import { checklistTaskName, TASK_NAME_FALLBACK } from '@fendles/core/tasks/taskName'
import { claimOnFirstChange, readTaskOrigin } from '@fendles/core/tasks/taskOrigin'
import { changeAsPerson } from '../../operations/changeAsPerson'
import type { ChangeContext } from '../../operations/outcome'
import { deleteThing } from '../../operations/thingDeletion'
import type { Thing } from '../../operations/thingOf'
import { readSettings, zoneOfPerson } from '../../people/personSettings'
import type { AccountRows } from '../../storage/accountRows'
import { type ActContext, recordActChange, type StoredChange } from './recordActChange'
import type { StayReason } from './stayWording'

export type ThingFields = Pick<Thing, 'state' | 'due_on' | 'due_time' | 'due_zone'>

export function thingFieldsOf({ state, due_on, due_time, due_zone }: Thing): ThingFields {
  return { state, due_on, due_time, due_zone }
}

export function liveThing(rows: AccountRows, id: ThingId): Thing | null {
  const thing = rows.find(things, id)
  return thing?.deleted_at === null ? thing : null
}

type Change = {
  id: ThingId
  /** The thing's fields when the act was proposed. */
  seen: ThingFields | undefined
}

export function setTaskDay(
  context: ActContext,
  { id, seen }: Change,
  day: TaskDay,
): StayReason | null {
  const task = liveThing(context.rows, id)
  if (!task) return 'thingGone'
  const fields = { due_on: day.dueOn, due_time: day.dueTime, due_zone: day.dueZone }
  return changeThing(context, { thing: task, seen, fields }, () =>
    writeDay(context, task, day, recurrenceAfterMove(context, task, day)),
  )
}

export function setThingState(
  context: ActContext,
  { id, seen }: Change,
  { state, stateAt }: { state: string | null; stateAt: string | null },
): StayReason | null {
  const thing = liveThing(context.rows, id)
  if (!thing) return 'thingGone'
  return changeThing(context, { thing, seen, fields: { state } }, () =>
    writeState(context, thing, { state, stateAt }),
  )
}

/** Writes nothing if one of the `fields` has changed since the act was proposed: the person's own change wins. */
function changeThing(
  context: ActContext,
  { thing, seen, fields }: { thing: Thing; seen?: ThingFields; fields: Partial<ThingFields> },
  write: () => void,
): StayReason | null {
  const obstacle = obstacleToThing(thing, { seen, fields })
  if (obstacle) return obstacle === 'asWanted' ? null : obstacle
  write()
  const names = Object.keys(fields) as (keyof ThingFields)[]
  const { state_at, recurrence } = thing
  const before = { ...someFields(thing, names), state_at, recurrence }
  const repeatNow = liveThing(context.rows, thing.id)?.recurrence
  const after = repeatNow === recurrence ? fields : { ...fields, recurrence: repeatNow }
  recordActChange(context, { kind: 'thingFields', subject: thing.id, before, after })
  return null
}

type Wanted = { seen: ThingFields | undefined; fields: Partial<ThingFields> }

/** Returns why a thing can't be changed, "asWanted" if it already has these values, or null if it can be changed. */
export function obstacleToThing(thing: Thing, { seen, fields }: Wanted) {
  const names = Object.keys(fields) as (keyof ThingFields)[]
  if (names.every((name) => thing[name] === fields[name])) return 'asWanted'
  return seen && !names.every((name) => thing[name] === seen[name]) ? 'thingChanged' : null
}

function someFields(thing: Thing, names: readonly (keyof ThingFields)[]) {
  return Object.fromEntries(names.map((name) => [name, thing[name]]))
}

export function makeTaskOfNote(
  context: ActContext,
  { id, noteId, day }: { id: ThingId; noteId: NoteId; day: TaskDay },
): StayReason | null {
  const { rows } = context
  if (rows.find(things, id)) return null
  const note = rows.find(notes, noteId)
  if (note?.deleted_at !== null) return 'deleted'
  const title = displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs: null })
  const name = checklistTaskName(title) ?? TASK_NAME_FALLBACK
  const facts = { kind: 'task', name, state: 'open', origin: 'person' } as const
  const payload = { ...facts, ...day, ...dueFieldsForOlderApps(rows, day) }
  changeAsPerson(context, { entity: 'entity', entityId: id, op: 'upsert', payload })
  const link = { entityId: id, ...anchorOfFirstLine(note.content) }
  changeAsPerson(context, { entity: 'item_entity', entityId: noteId, op: 'upsert', payload: link })
  const made = rows.find(things, id)
  recordActChange(context, {
    kind: 'thingMade',
    subject: id,
    before: null,
    after: made ? { name: made.name, ...thingFieldsOf(made) } : null,
  })
  return null
}

function anchorOfFirstLine(text: string) {
  const start = text.search(/\S/)
  if (start === -1) return null
  const end = text.indexOf('\n', start)
  return anchorize(text, start, end === -1 ? text.trimEnd().length : end)
}

export function revertThing(context: ChangeContext, change: StoredChange): StayReason | null {
  const thing = liveThing(context.rows, idFrom(change.subject_id))
  if (!thing) return change.kind === 'thingMade' ? null : 'thingGone'
  const after: Partial<Thing> = JSON.parse(change.after ?? '')
  const names = Object.keys(after) as (keyof Thing)[]
  if (!names.every((name) => thing[name] === after[name])) return 'thingChanged'
  if (change.kind === 'thingMade') {
    if (hasNewContents(context.rows, thing)) return 'thingChanged'
    deleteThing(context, thing.id)
    return null
  }
  const before: Partial<Thing> = JSON.parse(change.before ?? '')
  if (before.state !== undefined) {
    writeState(context, thing, { state: before.state, stateAt: before.state_at ?? null })
  } else {
    const { due_on: dueOn = null, due_time: dueTime = null, due_zone: dueZone = null } = before
    // If this act didn't change the repeat, keep the current one: the person may have changed it since.
    const { recurrence = null } = after.recurrence === undefined ? thing : before
    writeDay(context, thing, { dueOn, dueTime, dueZone }, recurrence)
  }
  return null
}

function hasNewContents(rows: AccountRows, { id, recurrence, remind }: Thing): boolean {
  const itsLines = Sql`"parent_entity_id" = ? AND "deleted_at" IS NULL`
  return recurrence !== null || remind !== null || rows.idsWhere(things, itsLines, id).length > 0
}

function writeDay(
  context: ChangeContext,
  task: Thing,
  day: TaskDay,
  recurrence: string | null,
): void {
  // A task that was found in a text or imported becomes the person's own.
  const claim = claimOnFirstChange(readTaskOrigin(task.origin))
  const repeat = recurrence === task.recurrence ? null : { recurrence }
  const payload = { ...day, ...dueFieldsForOlderApps(context.rows, day), ...repeat, ...claim }
  changeAsPerson(context, { entity: 'entity', entityId: task.id, op: 'upsert', payload })
}

function recurrenceAfterMove(
  { rows, now }: ChangeContext,
  task: Thing,
  to: TaskDay,
): string | null {
  if (to.dueOn === null) return task.recurrence
  const zone = zoneOfPerson(rows.db, rows.account)
  const from = { dueOn: task.due_on, dueTime: task.due_time, dueZone: task.due_zone }
  const move = { from, to, today: dayKeyInZone(now, zone), zone }
  return repeatAfterMove(task.recurrence, move)
}

function dueFieldsForOlderApps({ db, account }: AccountRows, day: TaskDay) {
  const { dueAt, dueAllDay, scheduledFor } = oldFieldsFromDay(
    day,
    readSettings(db, account).timezone,
  )
  return { dueAt, dueAllDay, scheduledFor }
}

function writeState(
  context: ChangeContext,
  { id: entityId, kind }: Thing,
  payload: { state: string | null; stateAt: string | null },
): void {
  const change = { entity: 'entity', entityId, op: 'upsert', payload } as const
  if (kind !== 'task') {
    changeAsPerson(context, change)
    return
  }
  // A `task_action` also ticks the box in the note, and creates the next task if this one repeats.
  // `applyTaskAction` replaces this `opId` with that of the whole action.
  const stamp = { opId: idFrom(entityId), clientUpdatedAt: context.madeAt }
  const operations = [{ ...change, ...stamp }]
  changeAsPerson(context, {
    entity: 'task_action',
    entityId,
    op: 'upsert',
    payload: { operations },
  })
}
