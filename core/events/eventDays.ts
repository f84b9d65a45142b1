import { dayNumberOf, daysFrom, shiftDay, startOfDay } from '../dates/dayKeys'
import { storedInstant } from '../dates/isoInstant'
import {
  DAY_MS,
  dayKeyInZone,
  instantToWall,
  isValidZoneName,
  readableZone,
  wallToInstant,
} from '../dates/zones'
import { addToGroup } from '../values/addToGroup'
import { compareTexts } from '../values/compareTexts'
import type { EventTimes, EventWhen } from './eventTimes'

const MAX_EVENT_DAYS = 366

type Zone = string | null | undefined
type NamedEvent = EventTimes & { id: string; name: string }

/** Null if the event has no readable start. All-day events are on the same days in every time zone. */
export function eventFirstDay(event: EventTimes, zone: Zone): string | null {
  return daySpan(event, zone)?.first ?? null
}

export function eventLastDay(event: EventTimes, zone: Zone): string | null {
  return daySpan(event, zone)?.last ?? null
}

/** All-day events are over when their last day ends. */
export function isEventOver(
  event: EventTimes,
  { now, zone }: { now: Date; zone: string },
): boolean {
  const lastDay = eventLastDay(event, zone)
  if (lastDay === null) return false
  if (event.allDay) return lastDay < dayKeyInZone(now, zone)
  const end = readInstant(event.endsAt ?? event.startsAt)
  return end !== null && end <= now.getTime()
}

export function eventWhenOf(times: EventTimes): EventWhen | null {
  const { startsAt, endsAt, allDay, timezone } = times
  if (startsAt === null) return null
  if (!allDay) return { startsAt, endsAt }
  const day = eventFirstDay(times, timezone)
  return day === null ? null : { allDay: true, day, lastDay: eventLastDay(times, timezone) }
}

/** Days and events are in order. Days without events are missing. */
export function bucketEventsByDay<E extends NamedEvent>(
  events: readonly E[],
  fromDay: string,
  toDay: string,
  zone: Zone,
): Map<string, E[]> {
  const byDay = new Map<string, E[]>()
  for (const event of [...events].sort(compareEvents)) {
    const span = daySpan(event, zone)
    if (!span) continue
    const from = span.first > fromDay ? span.first : fromDay
    const to = span.last < toDay ? span.last : toDay
    for (const day of daysBetween(from, to)) addToGroup(byDay, day, event)
  }
  return new Map([...byDay].sort(([a], [b]) => compareTexts(a, b)))
}

/** All-day events first, then by start. If two start together, the longer one comes first. */
export function compareEvents(a: NamedEvent, b: NamedEvent): number {
  if (a.allDay !== b.allDay) return a.allDay ? -1 : 1
  return (
    compareTexts(toSeconds(a.startsAt), toSeconds(b.startsAt)) ||
    compareTexts(toSeconds(b.endsAt ?? b.startsAt), toSeconds(a.endsAt ?? a.startsAt)) ||
    a.name.localeCompare(b.name) ||
    compareTexts(a.id, b.id)
  )
}

/** Drops fractions of a second: stored and computed times have different numbers of decimals. */
function toSeconds(time: string | null): string {
  return time?.slice(0, 19) ?? ''
}

/** Moves an event to another day, keeping its time and length. An event without a time becomes all-day. */
export function moveEventToDay(event: EventTimes, day: string, zone: Zone): EventWhen {
  const span = daySpan(event, zone)
  const start = readInstant(event.startsAt)
  if (!span || start === null) return { allDay: true, day }
  const shift = dayNumberOf(day) - dayNumberOf(span.first)
  if (event.allDay) return { allDay: true, day, lastDay: shiftDay(span.last, shift) }
  const end = readInstant(event.endsAt)
  const newStart = wallToInstant(instantToWall(start, zone) + shift * DAY_MS, zone)
  return {
    startsAt: new Date(newStart).toISOString(),
    endsAt: end === null ? null : new Date(newStart + end - start).toISOString(),
  }
}

/** The range to read from the database for the given days. It is wide enough for all time zones. */
export function eventReadWindow(
  fromDay: string,
  toDay: string,
  zone: Zone,
): { from: string; to: string } {
  return {
    from: new Date(startOfDay(shiftDay(fromDay, -2), zone)).toISOString(),
    to: new Date(startOfDay(shiftDay(toDay, 3), zone)).toISOString(),
  }
}

type DaySpan = { first: string; last: string } | null

const spans = new WeakMap<EventTimes, { zone: Zone; span: DaySpan }>()

/** A cache, because calendars ask for an event's days many times while drawing. */
function daySpan(event: EventTimes, zone: Zone): DaySpan {
  const cached = spans.get(event)
  if (cached && cached.zone === zone) return cached.span
  const span = findDaySpan(event, zone)
  spans.set(event, { zone, span })
  return span
}

function findDaySpan(event: EventTimes, zone: Zone): DaySpan {
  const start = readInstant(event.startsAt)
  if (start === null) return null
  const end = readInstant(event.endsAt)
  const dayZone = zoneOfDays(event, zone)
  const first = dayKeyInZone(start, dayZone)
  return { first, last: end === null || end <= start ? first : dayKeyInZone(end - 1, dayZone) }
}

function zoneOfDays({ allDay, timezone }: EventTimes, zone: Zone): string {
  return allDay && timezone && isValidZoneName(timezone) ? timezone : readableZone(zone)
}

function readInstant(text: string | null): number | null {
  return text === null ? null : storedInstant(text)
}

function daysBetween(first: string, last: string): string[] {
  if (first === last) return [first]
  const length = Math.min(dayNumberOf(last) - dayNumberOf(first) + 1, MAX_EVENT_DAYS)
  return daysFrom(first, Math.max(length, 0))
}
