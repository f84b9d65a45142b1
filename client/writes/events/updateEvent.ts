import { isoInstant } from '@fendles/core/dates/isoInstant'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import type { LibraryReader } from '../../database/port'
import { libraryIds, libraryJson } from '../../reads/libraryEntries'
import type { WriteContext } from '../runWrite'
import { fileThing, takeThingOff } from '../things/thingFilings'
import { calendarLinksOf } from './calendarLinks'
import { checkedEventName, checkedEventTimes, type EventFacts, timeColumns } from './eventFacts'
import { EventRuleError } from './eventRuleError'
import { liveEvent } from './liveEvent'

type EventRow = StoredRow<typeof things>
type EventChange = { before: EventFacts; after: EventFacts }

/** Changes an event. With `before` as its changes, the next one undoes it. */
export async function updateEvent(
  ctx: WriteContext,
  { eventId, changes }: { eventId: string; changes: Partial<EventFacts> },
): Promise<EventChange> {
  const event = await liveEvent(ctx.tx, eventId)
  const fendleIds = await fendlesOf(ctx.tx, eventId)
  const before = factsOf(event, fendleIds[0] ?? null)
  const after = { ...before, ...changes }
  // What stays is not refused: a phone's calendar may hold names and times that nobody could type.
  if (after.name !== before.name) after.name = checkedEventName(after.name)
  if (!isSameTime(after.times, before.times)) checkedEventTimes(after.times)
  const change = { before, after }
  if (changesCopy(change) && (await isLocked(ctx.tx, eventId))) {
    throw new EventRuleError('That event is in a calendar you can see but not change.')
  }

  await saveFields(ctx, event, change)
  if (after.fendleId !== before.fendleId) await moveToFendle(ctx, eventId, after.fendleId)
  return change
}

function factsOf(event: EventRow, fendleId: string | null): EventFacts {
  const times = {
    startsAt: event.starts_at,
    endsAt: event.ends_at,
    allDay: event.all_day === 1,
    timezone: event.timezone,
  }
  return { name: event.name, times, placeId: event.venue_entity_id, fendleId }
}

/** Whether the copy in the phone's calendar would have to follow. It knows neither zone nor fendle. */
function changesCopy({ before, after }: EventChange): boolean {
  const [from, to] = [before.times, after.times]
  const isMoved = !isSameSpan(from, to) || from.allDay !== to.allDay
  return isMoved || before.name !== after.name || before.placeId !== after.placeId
}

async function isLocked(tx: LibraryReader, eventId: string): Promise<boolean> {
  return (await calendarLinksOf(tx, eventId)).some((link) => link.isLocked)
}

async function saveFields(ctx: WriteContext, event: EventRow, { before, after }: EventChange) {
  const name = after.name === before.name ? undefined : after.name
  const times = isSameTime(before.times, after.times) ? undefined : after.times
  const venueEntityId = after.placeId === before.placeId ? undefined : after.placeId
  if (name === undefined && times === undefined && venueEntityId === undefined) return

  const changed = { name, ...times, venueEntityId }
  const overridden = event.occurrence_of === null ? undefined : ownFields(event, changed)
  const attributes = venueEntityId === null ? withoutVenueName(event) : undefined
  await ctx.update(things, event.id, {
    name,
    name_status: name && 'corrected',
    ...(times && timeColumns(times)),
    venue_entity_id: venueEntityId,
    attributes,
    overridden,
    updated_at: ctx.now,
  })
  const payload = { ...changed, attributes, overridden }
  await ctx.queue({ entity: 'entity', entityId: event.id, op: 'upsert', payload })
}

/** The fields that a date of a series has of its own, and keeps when the series changes. */
function ownFields(
  event: EventRow,
  { name, startsAt, allDay, timezone, venueEntityId }: Partial<EventTimes> & Changed,
): string[] {
  const own = new Set(libraryIds(event.overridden))
  if (name !== undefined) own.add('name')
  if (startsAt !== undefined) own.add('startsAt').add('endsAt')
  if (allDay !== undefined && allDay !== (event.all_day === 1)) own.add('allDay')
  if (timezone !== undefined && timezone !== event.timezone) own.add('timezone')
  if (venueEntityId !== undefined) own.add('venueEntityId')
  return [...own]
}

type Changed = { name?: string; venueEntityId?: string | null }

/** An event that is said to have no place has none in words either. */
function withoutVenueName({ attributes: stored }: EventRow): Record<string, unknown> | undefined {
  const { venueName, ...attributes } = libraryJson(stored)
  return venueName === undefined ? undefined : attributes
}

function isSameTime(a: EventTimes, b: EventTimes): boolean {
  return isSameSpan(a, b) && a.allDay === b.allDay && a.timezone === b.timezone
}

function isSameSpan(a: EventTimes, b: EventTimes): boolean {
  return isSameInstant(a.startsAt, b.startsAt) && isSameInstant(a.endsAt, b.endsAt)
}

/** The same instant can be written in several ways. */
function isSameInstant(a: string | null, b: string | null): boolean {
  return a === b || (a !== null && b !== null && isoInstant(a) === isoInstant(b))
}

/** The one it was filed on first comes first. */
async function fendlesOf(tx: LibraryReader, eventId: string): Promise<string[]> {
  const filings = await tx.getAll<{ fendleId: string }>(
    `SELECT category_id AS fendleId FROM entity_categories
    WHERE entity_id = ? AND deleted_at IS NULL ORDER BY created_at, category_id`,
    [eventId],
  )
  return filings.map(({ fendleId }) => fendleId)
}

/** An event lies on one fendle. */
async function moveToFendle(ctx: WriteContext, thingId: string, fendleId: string | null) {
  const fendleIds = await fendlesOf(ctx.tx, thingId)
  for (const other of fendleIds) {
    if (other !== fendleId) await takeThingOff(ctx, { thingId, fendleId: other })
  }
  if (fendleId !== null && !fendleIds.includes(fendleId))
    await fileThing(ctx, { thingId, fendleId })
}
