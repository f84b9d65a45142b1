import { wallToInstant } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import type { Series } from './expandSeries'
import { positionInSeries, wallAtPosition } from './positionInSeries'
import { frameOf, localTimeOfKey, occurrenceInstants, type SeriesFrame } from './seriesFrame'
import {
  dayKeyOfWall,
  dayKeyToWall,
  instantKeyToMs,
  utcText,
  wallKey,
  wallKeyToWall,
} from './wallTime'

/** A stored occurrence of a series. `overridden` lists the fields that don't follow the series. */
export type StoredOccurrence = EventTimes & {
  id: string
  occurrenceOf: string | null
  occurrenceStart: string | null
  overridden: readonly string[]
}

const TIME_FIELDS = ['startsAt', 'endsAt', 'allDay', 'timezone'] as const
/** Fields of a series that aren't copied to its occurrences. `moveRow` handles the times. */
const NOT_COPIED: readonly string[] = [...TIME_FIELDS, 'id', 'repeatRule']

/** The occurrences that a change to their series changes, with their new values. */
export function seriesChange<S extends Series, Row extends StoredOccurrence>(
  series: S,
  changes: Partial<S>,
  rows: readonly Row[],
): Row[] {
  const changed: S = { ...series, ...changes, id: series.id }
  const hasTimes = TIME_FIELDS.some((field) => changes[field] !== undefined)
  const from = hasTimes ? frameOf(series) : null
  const to = hasTimes ? frameOf(changed) : null
  return rows
    .filter((row) => row.occurrenceOf === series.id)
    .flatMap((row) => {
      const moved = from && to ? moveRow(row, { from, to, series: changed }) : row
      const next = followFields(moved, changes)
      return next === row ? [] : [next]
    })
}

export function shiftOccurrences<Row extends { occurrenceStart: string | null }>(
  before: Omit<Series, 'id'>,
  after: EventTimes,
  rows: readonly Row[],
): Row[] {
  const from = frameOf(before)
  const to = frameOf(after)
  if (!from || !to) return [...rows]
  const move = { from, to, series: before }
  return rows.map((row) =>
    withChanges(row, { occurrenceStart: movedStartKey(row.occurrenceStart, move) }),
  )
}

type Move = { from: SeriesFrame; to: SeriesFrame; series: Omit<Series, 'id'> }

/**
 * Moves an occurrence with its series. An occurrence with its own start also keeps its own end and
 * `allDay`, because the series' end may not fit that start.
 */
function moveRow<Row extends StoredOccurrence>(row: Row, move: Move): Row {
  const occurrenceStart = movedStartKey(row.occurrenceStart, move)
  const times = row.overridden.includes('startsAt')
    ? ownTimes(row, move)
    : timesAtKey(row, occurrenceStart ?? '', move)
  return withChanges(row, { occurrenceStart, ...times })
}

/**
 * An occurrence without a time zone uses the zone of its series. If that zone changes, the
 * occurrence stores the old one, so that it still begins at the same moment. If the series had no
 * zone before, the occurrence keeps its clock time instead: 9:00 stays 9:00 in the new zone.
 */
function ownTimes(row: StoredOccurrence, { from, to, series }: Move): Partial<EventTimes> {
  if (row.timezone || (from.zone === null && to.zone === null)) return {}
  if (from.zone !== null) return { timezone: from.zone }
  const placed = (text: string | null) => {
    const clock = text === null ? null : instantKeyToMs(text)
    return clock === null ? text : utcText(wallToInstant(clock, to.zone))
  }
  return {
    startsAt: placed(row.startsAt),
    endsAt: placed(row.endsAt),
    timezone: series.timezone,
  }
}

function timesAtKey(
  row: StoredOccurrence,
  key: string,
  { from, to, series }: Move,
): Partial<EventTimes> {
  const wall = to.allDay ? dayKeyToWall(key) : wallKeyToWall(key)
  if (wall === null) return {}
  const rowFrame = frameOf({ ...row, timezone: row.timezone ?? from.zone })
  const hasOwnLength = row.overridden.includes('endsAt') && rowFrame?.allDay === to.allDay
  const { wallLength, exactLength } = hasOwnLength ? rowFrame : to
  const { start, end } = occurrenceInstants({ ...to, wallLength, exactLength }, wall, 'UTC')
  return {
    startsAt: sameOrNew(row.startsAt, start),
    endsAt: end === null ? null : sameOrNew(row.endsAt, end),
    allDay: series.allDay,
    timezone: series.timezone,
  }
}

function sameOrNew(text: string | null, instant: number): string {
  return text !== null && instantKeyToMs(text) === instant ? text : utcText(instant)
}

function followFields<Row extends StoredOccurrence>(row: Row, changes: object): Row {
  const followed = Object.entries(changes).filter(
    ([field]) => !NOT_COPIED.includes(field) && field in row && !row.overridden.includes(field),
  )
  return withChanges(row, Object.fromEntries(followed))
}

function movedStartKey(key: string | null, { from, to, series }: Move): string | null {
  const localTime = key === null ? null : localTimeOfKey(from, key)
  if (!localTime) return key
  const position = positionInSeries(localTime.wall, from, series.repeatRule)
  const wall = wallAtPosition(position, to)
  return to.allDay ? dayKeyOfWall(wall) : wallKey(wall)
}

function withChanges<Row extends object>(row: Row, changes: object): Row {
  const differs = Object.entries(changes).some(
    ([field, value]) => Reflect.get(row, field) !== value,
  )
  return differs ? { ...row, ...changes } : row
}
