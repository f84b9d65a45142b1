import type {
  CalendarConnection,
  CalendarConnections,
} from '@fendles/client/reads/events/calendarConnections'
import type { StoredEvent } from '@fendles/client/reads/events/eventReads'
import type { DayRange } from '@fendles/core/dates/dayRange'
import type { CalendarEvent, CalendarSource } from '@fendles/core/events/calendarEvent'
import { bucketEventsByDay } from '@fendles/core/events/eventDays'
import type { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { OccurrenceCache } from '@fendles/core/events/repeats/occurrenceCache'
import type { EventOccurrence } from '@fendles/core/events/repeats/occurrencesInRange'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { fendleEventColour } from '@fendles/design/colour/eventColours'
import { fendlePigment } from '../fendles/fendlePigment'
import type { Fendle } from '../fendles/fendleReads'

export type OccurrenceEngine = Pick<
  Awaited<ReturnType<typeof loadRepeatEngine>>,
  'occurrencesInRange' | 'currentOrNextOccurrence'
> & { cache: OccurrenceCache }

/** What the rows of events refer to: their fendles and calendars. */
export type EventSurroundings = {
  fendles: FendleTree<Fendle>
  connections: CalendarConnections
}

export type EventsInRange = {
  /** Contains only days with events. An event is listed on each of its days, all-day events first, then by start. */
  byDay: ReadonlyMap<string, readonly CalendarEvent[]>
  /** The names of up to three repeating events whose occurrences can't be computed. */
  unreadable: readonly string[]
}

type Request = EventSurroundings & {
  range: DayRange
  zone: string
  /** Null until it is loaded. Until then, repeating events are left out. */
  engine: OccurrenceEngine | null
}

export function eventsInRange(rows: readonly StoredEvent[], request: Request): EventsInRange {
  const { range, zone, engine, ...surroundings } = request
  const { from: fromDay, to: toDay } = range
  const unreadable = new Set<string>()
  const occurrences = engine
    ? engine.occurrencesInRange({
        rows,
        fromDay,
        toDay,
        viewerZone: zone,
        cache: engine.cache,
        isHidden: (row) => isHidden(row, surroundings.connections),
        onUnexpandable: ({ name }) => unreadable.add(name),
      })
    : rows
        .filter((row) => !repeats(row) && !isHidden(row, surroundings.connections))
        .flatMap(singleOccurrence)
  const events = occurrences.map((one) => calendarEventOf(one, surroundings))
  return {
    byDay: bucketEventsByDay(events, fromDay, toDay, zone),
    // The names are shown above the day, where a longer list would leave no space for its events.
    unreadable: [...unreadable].slice(0, 3),
  }
}

/** Whether the row is a repeating event or one of its occurrences. Others don't need the engine. */
export function repeats({ repeatRule, occurrenceOf }: StoredEvent): boolean {
  return repeatRule !== null || occurrenceOf !== null
}

function singleOccurrence(row: StoredEvent): EventOccurrence<StoredEvent>[] {
  const { id, startsAt, endsAt, allDay, timezone } = row
  if (startsAt === null) return []
  const times = { startsAt, endsAt, allDay, timezone }
  return [{ id, row, series: null, ownRow: null, occurrenceStart: null, ...times }]
}

/** An occurrence inherits the fendle, the source and the notes of its series. */
export function calendarEventOf(
  { id, row, series, ownRow, occurrenceStart, ...times }: EventOccurrence<StoredEvent>,
  { fendles, connections }: EventSurroundings,
): CalendarEvent {
  const { startsAt, endsAt, allDay, timezone } = times
  const source = sourceOf(row, connections) ?? (series && sourceOf(series, connections))
  const isFromPhone = source?.from.origin === 'provider'
  const fendleId = row.fendleId ?? series?.fendleId ?? null
  const fendle = fendleId === null ? undefined : fendles.byId.get(fendleId)
  const colourOnFendle = fendle ? fendleEventColour(fendlePigment(fendles, fendle.id)) : null
  const notesOfSeries = series?.noteIds ?? []
  return {
    id,
    name: row.name,
    startsAt,
    endsAt,
    allDay,
    timezone,
    fendle: fendle ? { id: fendle.id, name: fendle.name } : null,
    colour: isFromPhone ? source.colour : colourOnFendle,
    from: source && { ...source.from, seriesId: series?.id ?? source.from.seriesId },
    placeId: row.placeName === null ? null : row.venueEntityId,
    placeName: row.placeName,
    noteIds: [...new Set([...row.noteIds, ...notesOfSeries])],
    repeat:
      series && occurrenceStart !== null
        ? { seriesId: series.id, occurrenceStart, hasRow: ownRow !== null }
        : null,
  }
}

type Source = { from: CalendarSource; colour: string | null }

/** Null if the event was never linked to one in a phone's calendar. */
function sourceOf(row: StoredEvent, connections: CalendarConnections): Source | null {
  const { linkOrigin: origin, linkCalendarId, linkReadOnly, linkSeriesId: seriesId } = row
  if (row.linkId === null || (origin !== 'provider' && origin !== 'fendles')) return null
  const connection = connectionOf(row, connections)
  const calendarId = linkCalendarId ?? ''
  const calendar = connection?.settings.calendars[calendarId]
  const isConnected = connection !== undefined && connection.status !== 'disconnected'
  const calendarGone = isConnected && calendar?.gone === true
  const detached = !isConnected || calendarGone
  return {
    from: {
      calendarId,
      calendarName: calendar?.name ?? '',
      readOnly: !detached && (linkReadOnly || calendar?.readOnly === true),
      detached,
      calendarGone,
      origin,
      seriesId,
    },
    colour: calendar?.colour ?? null,
  }
}

function isHidden(row: StoredEvent, connections: CalendarConnections): boolean {
  if (row.linkOrigin !== 'provider' || row.linkCalendarId === null) return false
  const calendar = connectionOf(row, connections)?.settings.calendars[row.linkCalendarId]
  if (!calendar) return false
  // `shown` is false once a calendar is removed from the phone, so check if it was shown before.
  return !(calendar.gone ? (calendar.shownBeforeGone ?? true) : calendar.shown)
}

function connectionOf(
  { linkConnectionId }: StoredEvent,
  connections: CalendarConnections,
): CalendarConnection | undefined {
  return linkConnectionId === null ? undefined : connections.get(linkConnectionId)
}
