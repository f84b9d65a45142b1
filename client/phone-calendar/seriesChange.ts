import { DAY_MS, dayKeyInZone, instantToWall, wallToInstant } from '@fendles/core/dates/zones'
import { eventWhenOf } from '@fendles/core/events/eventDays'
import type { SyncedFields } from '@fendles/core/events/phone-calendar/calendarFields'
import { timeFieldsOf } from '@fendles/core/events/phone-calendar/libraryFields'
import type { SeriesEdit, Snapshot } from '../writes/events/phoneSeries'

/** Start and end in local time. The end is exclusive. */
type WallSpan = { start: number; end: number; allDay: boolean }

/**
 * The person changed one occurrence of a series from `before` to `after`. Makes the same change to
 * any `occurrence` of the series, in local time, so that daylight saving time doesn't shift events.
 */
export function seriesFieldsAfter(
  occurrence: SyncedFields,
  { before, after }: Pick<SeriesEdit, 'before' | 'after'>,
  zone: string,
): SyncedFields | null {
  const [span, oldSpan, newSpan] = [
    occurrence,
    fieldsOfSnapshot(before),
    fieldsOfSnapshot(after),
  ].map((fields) => fields && wallSpan(fields, zone))
  if (!span || !oldSpan || !newSpan) return null
  const name = after.name === before.name ? occurrence.name : after.name
  const isMoved = (['start', 'end', 'allDay'] as const).some((key) => oldSpan[key] !== newSpan[key])
  if (!isMoved) return { ...occurrence, name }
  const start = span.start + newSpan.start - oldSpan.start
  // If only the start has changed, the series keeps its length, even if this occurrence has another one.
  const isSameLength = newSpan.allDay === oldSpan.allDay && lengthOf(newSpan) === lengthOf(oldSpan)
  const end = start + lengthOf(isSameLength ? span : newSpan)
  return { ...occurrence, name, ...timesOfWall({ start, end, allDay: newSpan.allDay }, zone) }
}

/** Returns the time to which an edit of the series moves the occurrence at `originalStart`. */
export function originalStartAfter(
  originalStart: string,
  edit: Pick<SeriesEdit, 'before' | 'after'>,
  zone: string,
): string {
  const isDay = originalStart.length === 10
  const occurrence = {
    ...timeFieldsOf(
      isDay ? { allDay: true, day: originalStart } : { startsAt: originalStart, endsAt: null },
    ),
    name: null,
    location: null,
    link: null,
  }
  const moved = seriesFieldsAfter(occurrence, edit, zone)
  return moved?.startDay ?? moved?.startsAt ?? originalStart
}

export function fieldsOfSnapshot(snapshot: Snapshot) {
  const when = eventWhenOf(snapshot)
  return when && { name: snapshot.name, ...timeFieldsOf(when) }
}

type TimeFields = ReturnType<typeof timeFieldsOf>

function wallSpan(
  { allDay, startsAt, endsAt, startDay, endDay }: TimeFields,
  zone: string,
): WallSpan | null {
  if (allDay) {
    if (startDay === null) return null
    const start = Date.parse(startDay)
    return { start, end: Date.parse(endDay ?? startDay) + DAY_MS, allDay }
  }
  if (startsAt === null) return null
  const start = instantToWall(Date.parse(startsAt), zone)
  return { start, end: endsAt === null ? start : instantToWall(Date.parse(endsAt), zone), allDay }
}

const lengthOf = ({ start, end }: WallSpan) => end - start

function timesOfWall({ start, end, allDay }: WallSpan, zone: string): TimeFields {
  if (allDay) {
    const day = dayKeyInZone(start, 'UTC')
    return timeFieldsOf({ allDay, day, lastDay: dayKeyInZone(Math.max(start, end - 1), 'UTC') })
  }
  const instantText = (wall: number) => new Date(wallToInstant(wall, zone)).toISOString()
  return timeFieldsOf({
    startsAt: instantText(start),
    endsAt: end > start ? instantText(end) : null,
  })
}
