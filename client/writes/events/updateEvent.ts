import { type EventFields, eventFieldsOf } from '@fendles/core/events/eventFields'
import { isSameSpan, timesOf } from '@fendles/core/events/eventTimes'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import { storedObject } from '../../reads/storedJson'
import { liveFendle } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { fileThing, removeThingFromFendle } from '../things/thingFilings'
import { calendarLinksOf, refuseLocked } from './calendarLinks'
import { changedFacts, type EventFacts, factsAfter } from './eventFacts'
import { EventRuleError } from './eventRuleError'
import { followSeries } from './followSeries'
import { liveEvent } from './liveEvent'
import { readPhoneCalendarLater } from './phoneCalendar'

type EventRow = StoredRow<typeof things>

export type EventChange = {
  /** Contains only what changed. */
  before: Partial<EventFacts>
  after: Partial<EventFacts>
  /** The operation that sends the change. Null if nothing changed, or only the event's fendle. */
  opId: string | null
}

/**
 * For a repeating event, this changes all occurrences. An occurrence that has its own name, time or
 * place keeps it.
 */
export async function updateEvent(
  ctx: WriteContext,
  { eventId, changes }: { eventId: ThingId; changes: Partial<EventFacts> },
): Promise<EventChange> {
  const event = await liveEvent(ctx.tx, eventId)
  const current = await factsOf(ctx.tx, event)
  const wanted = factsAfter(current, changes)
  const after = changedFacts(current, wanted)
  await refuseForeign(ctx.tx, event, after)

  const opId = await saveFacts(ctx, event, after)
  if (opId !== null && event.repeat_rule !== null) await followSeries(ctx, event)
  const isOnPhone = opId !== null && (await calendarLinksOf(ctx.tx, [eventId])).length > 0
  if (isOnPhone) await readPhoneCalendarLater(ctx)
  if (after.fendleId !== undefined) await moveToFendle(ctx, eventId, after.fendleId)
  return { before: changedFacts(wanted, current), after, opId }
}

/** Leaves out facts that have been changed again, possibly on another device. */
export async function factsToUndo(
  tx: LibraryReader,
  eventId: ThingId,
  { before, after }: Pick<EventChange, 'before' | 'after'>,
): Promise<Partial<EventFacts>> {
  const current = await factsOf(tx, await liveEvent(tx, eventId))
  const changedSince = changedFacts(current, { ...current, ...after })
  const facts = Object.entries(before)
  const isFendleGone = before.fendleId && !(await liveFendle(tx, before.fendleId))
  const left = facts.filter(
    ([fact]) => !(fact in changedSince || (fact === 'fendleId' && isFendleGone)),
  )
  if (facts.length > 0 && left.length === 0) {
    throw new EventRuleError('This event has changed since, so it was left as it is.')
  }
  return Object.fromEntries(left)
}

export async function factsOf(tx: LibraryReader, event: EventRow): Promise<EventFacts> {
  const { venueName } = storedObject(event.attributes)
  const [fendleId = null] = await fendlesOf(tx, event.id)
  return {
    name: event.name,
    times: timesOf(eventFieldsOf(event)),
    // The place may be deleted. The phone's calendar still shows it, so removing it and undo have to work as usual.
    placeId: event.venue_entity_id,
    location: typeof venueName === 'string' ? venueName : null,
    fendleId,
  }
}

/**
 * Refuses changes to events that belong to a read-only calendar. The fendle and time zone can still change,
 * because they aren't sent to calendars.
 */
async function refuseForeign(tx: LibraryReader, event: EventRow, after: Partial<EventFacts>) {
  const { name, times, placeId, location } = after
  const isMoved = times !== undefined && !isSameSpan(times, eventFieldsOf(event))
  if ([name, placeId, location].every((fact) => fact === undefined) && !isMoved) return
  await refuseLocked(tx, event.id)
  // Events saved from Google Calendar before calendars could be connected have no calendar link, only these attributes.
  const { googleCalendarEventId, googleCalendarExportedByFendles } = storedObject(event.attributes)
  if (googleCalendarEventId && googleCalendarExportedByFendles !== true) {
    const message = 'This is a saved Google Calendar event. Copy it to change your own copy.'
    throw new EventRuleError(message)
  }
}

async function saveFacts(
  ctx: WriteContext,
  event: EventRow,
  { name, times, placeId: venueEntityId, location }: Partial<EventFacts>,
): Promise<string | null> {
  const changed = { name, ...times, venueEntityId }
  const attributes = withLocation(event, location)
  const payload = {
    ...changed,
    // `attributes` is always sent whole, so the server needs the previous value to keep changes from another device.
    ...(attributes && {
      attributes,
      expectedFields: { attributes: storedObject(event.attributes) },
    }),
    ...(event.occurrence_of !== null && ownFields(event, changed)),
  }
  if (Object.values(payload).every((value) => value === undefined)) return null
  await ctx.update(things, event.id, {
    ...columnsOf(things, payload),
    name_status: name && 'corrected',
    updated_at: ctx.now,
  })
  const op = { entity: 'entity', entityId: event.id, op: 'upsert', payload } as const
  return (await ctx.queue(op)).opId
}

/**
 * Adds the changed fields to `overridden`, the list of fields in which an occurrence differs from
 * its series. The list is sent even if it stays the same, because another device may have removed
 * a changed field from the server's list.
 */
function ownFields(event: EventRow, changed: Partial<EventFields>) {
  const { overridden, allDay, timezone } = eventFieldsOf(event)
  const own = new Set(overridden)
  if (changed.name !== undefined) own.add('name')
  if (changed.startsAt !== undefined) own.add('startsAt').add('endsAt')
  if (changed.allDay !== undefined && changed.allDay !== allDay) own.add('allDay')
  if (changed.timezone !== undefined && changed.timezone !== timezone) own.add('timezone')
  if (changed.venueEntityId !== undefined) own.add('venueEntityId')
  const isChanged = Object.values(changed).some((value) => value !== undefined)
  return isChanged && { overridden: [...own], replacesOverridden: overridden }
}

function withLocation(
  { attributes: stored }: EventRow,
  location: string | null | undefined,
): Record<string, unknown> | undefined {
  const { venueName = null, ...attributes } = storedObject(stored)
  if (location === undefined || location === venueName) return undefined
  return location === null ? attributes : { ...attributes, venueName: location }
}

async function fendlesOf(tx: LibraryReader, eventId: ThingId): Promise<FendleId[]> {
  const filings = await tx.getAll<{ fendleId: FendleId }>(
    Sql`SELECT category_id AS fendleId FROM entity_categories
    WHERE entity_id = ? AND deleted_at IS NULL ORDER BY created_at, category_id`,
    [eventId],
  )
  return filings.map(({ fendleId }) => fendleId)
}

/** An event is on one fendle only. */
async function moveToFendle(ctx: WriteContext, thingId: ThingId, fendleId: FendleId | null) {
  if (fendleId !== null) return fileThing(ctx, { thingId, fendleId, onlyHere: true })
  for (const other of await fendlesOf(ctx.tx, thingId)) {
    await removeThingFromFendle(ctx, { thingId, fendleId: other })
  }
}
