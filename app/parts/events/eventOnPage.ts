import type { StoredEvent } from '@fendles/client/reads/events/eventReads'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { isDayKey } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { EventDate } from '@fendles/core/events/repeats/eventDatesInRange'
import type { ThingId } from '@fendles/core/ids/recordId'
import {
  calendarEventOf,
  type EventDatesEngine,
  type EventSurroundings,
  repeats,
} from './calendarEvents'

/** One event, which may have no date yet. */
export type EventOnPage = Omit<CalendarEvent, 'startsAt'> & { startsAt: string | null }

/** As an address names it. */
export type EventAddress = {
  /** An event or a series. */
  eventId: ThingId
  /** One date of the series; without it the next one, or the first of a series that is over. */
  date?: ThingId
  /** The start that the date had in the repeat when the address was made. */
  at?: string
}

type Asked = EventSurroundings & {
  address: EventAddress
  now: Date
  zone: string
  engine: EventDatesEngine | null
}

/** Null when it isn't there any more. `rows` are the event, and its series with all stored dates. */
export function eventOnPage(rows: readonly StoredEvent[], asked: Asked): EventOnPage | null {
  const { address, now, zone, engine, ...surroundings } = asked
  const row = rows.find(({ id }) => id === address.eventId)
  if (!row) return null
  if (!repeats(row)) {
    const { startsAt, endsAt, allDay, timezone } = row
    const times = { startsAt: startsAt ?? '', endsAt, allDay, timezone }
    const single = { id: row.id, row, series: null, dateRow: null, occurrenceStart: null, ...times }
    return { ...calendarEventOf(single, surroundings), startsAt }
  }
  const date = engine && dateOfSeries(rows, row, { address, now, zone, engine })
  return date && calendarEventOf(date, surroundings)
}

type Search = { address: EventAddress; now: Date; zone: string; engine: EventDatesEngine }

/** How many days around its last known start a date is looked for. Further off only if it has moved. */
const REACHES = [1, 366]

/** Most series have their first date soon. */
const STRETCHES = [40, 9 * 366]

function dateOfSeries(
  rows: readonly StoredEvent[],
  row: StoredEvent,
  { address, now, zone, engine }: Search,
): EventDate<StoredEvent> | null {
  const datesIn = (fromDay: string, toDay: string) =>
    engine.eventDatesInRange({ rows, fromDay, toDay, viewerZone: zone, cache: engine.cache })
  const isSeries = row.occurrenceOf === null
  const next =
    isSeries && address.date === undefined
      ? engine.nextDateOf(row, rows, { now, viewerZone: zone })
      : null
  const wanted = isSeries ? (address.date ?? next?.id) : row.id
  if (wanted === undefined) {
    const [first] = rows.flatMap(({ startsAt }) => dayIn(startsAt)).sort()
    if (first === undefined) return null
    for (const days of STRETCHES) {
      const [date] = datesIn(first, shiftDay(first, days))
      if (date) return date
    }
    return null
  }
  // It may have got a row since the address was made, and been moved by that.
  const stored = rows.find(({ id }) => id === wanted)
  const starts = [
    stored?.startsAt,
    stored?.occurrenceStart,
    next?.startsAt,
    address.at,
    row.startsAt,
  ]
  const days = starts.flatMap(dayIn)
  for (const reach of REACHES) {
    for (const day of new Set(days)) {
      const dates = datesIn(shiftDay(day, -reach), shiftDay(day, reach))
      const date = dates.find(({ id }) => id === wanted)
      if (date) return date
    }
  }
  return null
}

/** Of an instant, a wall time or a day. */
function dayIn(start: string | null | undefined): string[] {
  const day = start?.slice(0, 10)
  return isDayKey(day) ? [day] : []
}
