import type { Moment } from '@fendles/app/base/dates/useMoment'
import type { ThingField } from '@fendles/app/parts/things/list/thingFields'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { type EventReadRow, eventFromRead } from '@fendles/client/reads/events/eventReads'
import { storedInstant } from '@fendles/core/dates/isoInstant'
import { isEventOver } from '@fendles/core/events/eventDays'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import type { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import { groupBy } from '@fendles/core/values/groupBy'

/** The times of each series' current or next occurrence, by the id of the series. */
export type NextOccurrences = ReadonlyMap<string, EventTimes>

type Series = {
  series: readonly EventReadRow[]
  /** Occurrences that have their own row, for example because they were moved or renamed. */
  occurrences: readonly EventReadRow[]
}

export function nextOccurrences(
  engine: Pick<Awaited<ReturnType<typeof loadRepeatEngine>>, 'currentOrNextOccurrence'>,
  { series, occurrences }: Series,
  { now, zone }: Moment,
): NextOccurrences {
  const rowsOf = groupBy(occurrences.map(eventFromRead), ({ occurrenceOf }) => occurrenceOf)
  return new Map(
    series.map(eventFromRead).flatMap((one) => {
      const next = engine.currentOrNextOccurrence(one, rowsOf.get(one.id) ?? [], {
        now,
        viewerZone: zone,
      })
      return next ? [[one.id, next] as const] : []
    }),
  )
}

/** Gives repeating events the times of their next occurrence, and marks events that are over. */
export function withNextOccurrences(
  events: readonly ThingInList[],
  next: NextOccurrences,
  moment: Moment,
): ThingInList[] {
  return events.map((event): ThingInList => {
    const occurrence = next.get(event.id)
    if (occurrence) {
      const { startsAt, endsAt, allDay, timezone } = occurrence
      return { ...event, startsAt, endsAt, allDay: allDay ? 1 : 0, timezone }
    }
    const isOver = isEventOver({ ...event, allDay: event.allDay === 1 }, moment)
    return isOver ? { ...event, isOver } : event
  })
}

/** Larger than the start of any event, in milliseconds, so that past events are sorted last. */
const AFTER_ALL_UPCOMING = 1e15

/** Sorts upcoming events first, the next one at the top, and then past events, the latest first. */
export const eventDateField: ThingField = {
  id: 'date',
  kind: 'day',
  label: 'Date',
  sort: 'Date',
  valueOf({ startsAt, isOver }) {
    const start = storedInstant(startsAt ?? '')
    if (start === null) return null
    return String(isOver ? AFTER_ALL_UPCOMING - start : start).padStart(16, '0')
  },
}

export const eventStatusField: ThingField = {
  id: 'state',
  kind: 'options',
  label: 'Status',
  inBand: true,
  options: [
    { id: 'upcoming', label: 'Upcoming' },
    { id: 'over', label: 'Past' },
    { id: 'attended', label: 'Attended' },
    { id: 'cancelled', label: 'Cancelled' },
  ],
  valuesOf: ({ state, isOver }) => [state ?? (isOver ? 'over' : 'upcoming')],
}
