import type { StoredEvent } from '@fendles/client/reads/events/eventReads'
import { isDayKey, shiftDay } from '@fendles/core/dates/dayKeys'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { EventOccurrence } from '@fendles/core/events/repeats/occurrencesInRange'
import type { ThingId } from '@fendles/core/ids/recordId'
import {
  calendarEventOf,
  type EventSurroundings,
  type OccurrenceEngine,
  repeats,
} from './calendarEvents'

export type EventOnPage = Omit<CalendarEvent, 'startsAt'> & { startsAt: string | null }

/** An event as identified in a URL. */
export type EventAddress = {
  /** A single event, a series, or an occurrence that has its own row. */
  eventId: ThingId
  /** One occurrence. Defaults to the current or next one, or to the first if the series is over. */
  occurrenceId?: ThingId
  /** The start that the repeat rule gave the occurrence when the link was created. */
  at?: string
}

type Request = EventSurroundings & {
  address: EventAddress
  now: Date
  zone: string
  engine: OccurrenceEngine | null
}

/**
 * Null if the event can't be found, or if it repeats and `engine` isn't loaded yet. For a repeating
 * event, `rows` must contain the series and all its stored occurrences.
 */
export function eventOnPage(rows: readonly StoredEvent[], request: Request): EventOnPage | null {
  const { address, now, zone, engine, ...surroundings } = request
  const row = rows.find(({ id }) => id === address.eventId)
  if (!row) return null
  if (!repeats(row)) {
    const { startsAt, endsAt, allDay, timezone } = row
    const times = { startsAt: startsAt ?? '', endsAt, allDay, timezone }
    const single = { id: row.id, row, series: null, ownRow: null, occurrenceStart: null, ...times }
    return { ...calendarEventOf(single, surroundings), startsAt }
  }
  const occurrence = engine && occurrenceOfSeries(rows, row, { address, now, zone, engine })
  return occurrence && calendarEventOf(occurrence, surroundings)
}

type Search = { address: EventAddress; now: Date; zone: string; engine: OccurrenceEngine }

/**
 * How many days around an occurrence's last known start to search for it. The second search is for
 * occurrences that have been moved.
 */
const SEARCH_DISTANCES = [1, 366]

/**
 * How many days from the start of a series to search for its first occurrence. The short range is
 * tried first, because it is enough for most series.
 */
const FIRST_OCCURRENCE_RANGES = [40, 9 * 366]

function occurrenceOfSeries(
  rows: readonly StoredEvent[],
  row: StoredEvent,
  { address, now, zone, engine }: Search,
): EventOccurrence<StoredEvent> | null {
  const occurrencesIn = (fromDay: string, toDay: string) =>
    engine.occurrencesInRange({ rows, fromDay, toDay, viewerZone: zone, cache: engine.cache })
  const isSeries = row.occurrenceOf === null
  const next =
    isSeries && address.occurrenceId === undefined
      ? engine.currentOrNextOccurrence(row, rows, { now, viewerZone: zone })
      : null
  const wantedId = isSeries ? (address.occurrenceId ?? next?.id) : row.id
  // The series is over.
  if (wantedId === undefined) return firstOccurrence(rows, occurrencesIn)
  // Since the link was created, the occurrence may have been moved and got its own row.
  const stored = rows.find(({ id }) => id === wantedId)
  const starts = [
    stored?.startsAt,
    stored?.occurrenceStart,
    next?.startsAt,
    address.at,
    row.startsAt,
  ]
  const days = starts.flatMap(dayIn)
  for (const searchDistance of SEARCH_DISTANCES) {
    for (const day of new Set(days)) {
      const occurrences = occurrencesIn(
        shiftDay(day, -searchDistance),
        shiftDay(day, searchDistance),
      )
      const occurrence = occurrences.find(({ id }) => id === wantedId)
      if (occurrence) return occurrence
    }
  }
  return null
}

function firstOccurrence(
  rows: readonly StoredEvent[],
  occurrencesIn: (fromDay: string, toDay: string) => EventOccurrence<StoredEvent>[],
): EventOccurrence<StoredEvent> | null {
  const [start] = rows.flatMap(({ startsAt }) => dayIn(startsAt)).sort()
  if (start === undefined) return null
  for (const days of FIRST_OCCURRENCE_RANGES) {
    const [occurrence] = occurrencesIn(start, shiftDay(start, days))
    if (occurrence) return occurrence
  }
  return null
}

/** Accepts an instant, a local time or a day. */
function dayIn(start: string | null | undefined): string[] {
  const day = start?.slice(0, 10)
  return isDayKey(day) ? [day] : []
}
