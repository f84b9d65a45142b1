import { z } from 'zod'
import { isDayKey, shiftDay, startOfDay } from '../dates/dayKeys'
import { isoInstant, storedInstant } from '../dates/isoInstant'
import { dayKeyInZone, isValidZoneName, readableZone } from '../dates/zones'

export const eventInstantSchema = z.iso.datetime({ offset: true })

/**
 * The time columns of an event. Ends are exclusive. An all-day event lasts from midnight to midnight in its own time
 * zone, and one day if it has no end.
 */
export const eventTimesSchema = z.object({
  startsAt: eventInstantSchema.nullable(),
  endsAt: eventInstantSchema.nullable(),
  allDay: z.boolean(),
  timezone: z.string().nullable(),
})

export type EventTimes = z.infer<typeof eventTimesSchema>

export function timesOf({ startsAt, endsAt, allDay, timezone }: EventTimes): EventTimes {
  return { startsAt, endsAt, allDay, timezone }
}

/** An event's time as people enter it. The last day is included. */
export type EventWhen =
  | { allDay?: false; startsAt: string; endsAt?: string | null }
  | { allDay: true; day: string; lastDay?: string | null }

const NO_TIMES: EventTimes = { startsAt: null, endsAt: null, allDay: false, timezone: null }

export const NO_EVENT_COLUMNS = Object.freeze({ ...NO_TIMES, venueEntityId: null })

const STATED_INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}(:?\d{2})?)$/

/** Null if the time can't be read or the end is before the start. */
export function eventTimesOf(when: EventWhen, zone: string | null | undefined): EventTimes | null {
  const timezone = readableZone(zone)
  if (when.allDay) {
    const { day } = when
    const lastDay = when.lastDay ?? day
    if (!isDayKey(day) || !isDayKey(lastDay) || lastDay < day) return null
    const endsAt = lastDay === day ? null : utcText(startOfDay(shiftDay(lastDay, 1), timezone))
    return { startsAt: utcText(startOfDay(day, timezone)), endsAt, allDay: true, timezone }
  }
  const start = isoInstant(when.startsAt, timezone)
  const end = when.endsAt == null ? null : isoInstant(when.endsAt, timezone)
  const isReadable = start !== null && (when.endsAt == null || end !== null)
  if (!isReadable || (end !== null && end < start)) return null
  return {
    startsAt: utcText(start),
    endsAt: end === null ? null : utcText(end),
    allDay: false,
    timezone,
  }
}

/** Why these values can't be stored, as a sentence for the person. */
export function eventTimesProblem({
  startsAt,
  endsAt,
  allDay,
  timezone,
}: EventTimes): string | null {
  if (endsAt !== null && startsAt === null) return 'The end needs a start.'
  const start = startsAt === null ? null : storedInstant(startsAt)
  const end = endsAt === null ? null : storedInstant(endsAt)
  if ((startsAt !== null && start === null) || (endsAt !== null && end === null)) {
    return 'That time could not be read.'
  }
  if (start !== null && end !== null && end < start) return 'The end was before the start.'
  if (allDay) {
    if (start === null) return 'An all-day event needs a start.'
    if (timezone === null || !isValidZoneName(timezone)) {
      return 'An all-day event needs a time zone.'
    }
    if (!beginsDay(start, timezone)) {
      return 'An all-day event has to start at midnight in its time zone.'
    }
    if (end !== null && !beginsDay(end, timezone)) {
      return 'An all-day event has to end at midnight in its time zone.'
    }
  }
  return timezone !== null && startsAt === null ? 'A time zone needs a start.' : null
}

/** Whether two events start and end at the same moments. Their time zones may differ. */
export function isSameSpan(a: EventTimes, b: EventTimes): boolean {
  const isSame = (one: string | null, other: string | null) =>
    one === other || (one !== null && other !== null && storedInstant(one) === storedInstant(other))
  return a.allDay === b.allDay && isSame(a.startsAt, b.startsAt) && isSame(a.endsAt, b.endsAt)
}

export function isSameTime(a: EventTimes, b: EventTimes): boolean {
  return isSameSpan(a, b) && a.timezone === b.timezone
}

/** Returns the value if it is a date-time with an offset. */
function readStatedInstant(value: unknown): string | null {
  if (typeof value !== 'string' || !STATED_INSTANT.test(value)) return null
  return storedInstant(value) === null ? null : value
}

/** Times from an outside source, not validated yet. */
type StatedTimes = Partial<Record<'startAt' | 'endAt' | 'allDay' | 'timezone', unknown>>

export function eventTimesFromStated(stated: StatedTimes, zone: unknown): EventTimes {
  const startsAt = readStatedInstant(stated.startAt)
  const endsAt = readStatedInstant(stated.endAt)
  const timezone = zoneOrNull(stated.timezone)
  if (startsAt === null) return { ...NO_TIMES }
  if (stated.allDay === true) {
    const when = { allDay: true, ...writtenDays(startsAt, endsAt) } as const
    return eventTimesOf(when, timezone ?? zoneOrNull(zone)) ?? { ...NO_TIMES }
  }
  const times = eventTimesOf({ startsAt, endsAt }, timezone) ?? eventTimesOf({ startsAt }, timezone)
  return times ? { ...times, timezone } : { ...NO_TIMES }
}

/** The first and last day of an all-day event. "2024-05-01T00:00+09:00" always means 1 May. */
function writtenDays(startsAt: string, endsAt: string | null) {
  const day = startsAt.slice(0, 10)
  const endDay = endsAt?.slice(0, 10) ?? day
  const closesDayBefore = endDay > day && endsAt?.slice(11, 16) === '00:00'
  const lastDay = closesDayBefore ? shiftDay(endDay, -1) : endDay
  return { day, lastDay: lastDay > day ? lastDay : null }
}

function zoneOrNull(zone: unknown): string | null {
  return typeof zone === 'string' && isValidZoneName(zone) ? zone : null
}

function beginsDay(instant: number, zone: string): boolean {
  return dayKeyInZone(instant, zone) !== dayKeyInZone(instant - 1000, zone)
}

function utcText(instant: number): string {
  return new Date(instant).toISOString()
}
