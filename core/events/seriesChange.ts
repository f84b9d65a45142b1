import type { EventTimes } from '../dates/eventTimes'
import { instantToWall, wallToInstant } from '../dates/zones'
import type { Series } from './expandSeries'
import { datePlace, frameOf, type SeriesFrame } from './seriesFrame'
import {
  dayKeyOfWall,
  dayKeyToWall,
  floorDay,
  instantKeyToMs,
  utcText,
  wallKey,
  wallKeyToWall,
} from './wallTime'

/** A stored date of a series. `overridden` names the fields that it sets for itself. */
export type DateRow = EventTimes & {
  id: string
  occurrenceOf: string | null
  occurrenceStart: string | null
  overridden: readonly string[]
}

const TIME_FIELDS = ['startsAt', 'endsAt', 'allDay', 'timezone'] as const
const OWN_FIELDS: readonly string[] = [...TIME_FIELDS, 'id', 'repeatRule']

/** The series with its changes, and those of its date rows that change with it. */
export function seriesChange<S extends Series, Row extends DateRow>(
  series: S,
  changes: Partial<S>,
  rows: readonly Row[],
): { series: S; rows: Row[] } {
  const changed: S = { ...series, ...changes, id: series.id }
  const timesChanged = TIME_FIELDS.some((field) => changed[field] !== series[field])
  const from = timesChanged ? frameOf(series) : null
  const to = timesChanged ? frameOf(changed) : null
  const changedRows = rows
    .filter((row) => row.occurrenceOf === series.id)
    .flatMap((row) => {
      const moved = from && to ? moveRow(row, { from, to, series: changed }) : row
      const next = followFields(moved, changes)
      return next === row ? [] : [next]
    })
  return { series: changed, rows: changedRows }
}

/** The rows with their start keys moved as the start of their series moved. */
export function shiftOccurrences<Row extends { occurrenceStart: string | null }>(
  oldStartsAt: string,
  newStartsAt: string,
  zone: string | null,
  rows: readonly Row[],
): Row[] {
  const oldStart = instantKeyToMs(oldStartsAt)
  const newStart = instantKeyToMs(newStartsAt)
  if (oldStart === null || newStart === null) return [...rows]
  const from = zone === null ? oldStart : instantToWall(oldStart, zone)
  const to = zone === null ? newStart : instantToWall(newStart, zone)
  return rows.map((row) => {
    const allDay = row.occurrenceStart !== null && dayKeyToWall(row.occurrenceStart) !== null
    return withChanges(row, {
      occurrenceStart: movedStartKey(
        row.occurrenceStart,
        { startWall: from, allDay },
        { startWall: to, allDay },
      ),
    })
  })
}

type Move = { from: SeriesFrame; to: SeriesFrame; series: EventTimes }

function moveRow<Row extends DateRow>(row: Row, { from, to, series }: Move): Row {
  const follows = (field: string) => !row.overridden.includes(field)
  const occurrenceStart = movedStartKey(row.occurrenceStart, from, to)
  const key = occurrenceStart ?? ''
  const wall = to.allDay ? dayKeyToWall(key) : wallKeyToWall(key)
  const startsAt =
    follows('startsAt') && wall !== null
      ? sameOrNew(row.startsAt, datePlace(to, wall, 'UTC').start)
      : row.startsAt
  return withChanges(row, {
    occurrenceStart,
    startsAt,
    endsAt: follows('endsAt') ? endAfter(startsAt, row.endsAt, to) : row.endsAt,
    allDay: follows('allDay') ? series.allDay : row.allDay,
    timezone: follows('timezone') ? series.timezone : row.timezone,
  })
}

function endAfter(startsAt: string | null, endsAt: string | null, frame: SeriesFrame) {
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  if (start === null) return endsAt
  if (frame.wallLength === null) return null
  if (!frame.allDay) return sameOrNew(endsAt, start + (frame.exactLength ?? frame.wallLength))
  const endWall = instantToWall(start, frame.zone) + frame.wallLength
  return sameOrNew(endsAt, wallToInstant(endWall, frame.zone))
}

/** The stored text stays when it names the same instant in another form. */
function sameOrNew(text: string | null, instant: number): string {
  return text !== null && instantKeyToMs(text) === instant ? text : utcText(instant)
}

function followFields<Row extends DateRow>(row: Row, changes: object): Row {
  const followed = Object.entries(changes).filter(
    ([field]) => !OWN_FIELDS.includes(field) && field in row && !row.overridden.includes(field),
  )
  return withChanges(row, Object.fromEntries(followed))
}

function movedStartKey(
  key: string | null,
  from: Pick<SeriesFrame, 'startWall' | 'allDay'>,
  to: Pick<SeriesFrame, 'startWall' | 'allDay'>,
): string | null {
  const day = key === null ? null : dayKeyToWall(key)
  const wall = day ?? wallKeyToWall(key ?? '')
  if (wall === null) return key
  const newMidnight = floorDay(to.startWall)
  const dayShift = newMidnight - floorDay(from.startWall)
  if (to.allDay) return dayKeyOfWall(wall + dayShift)
  const hasClockTime = day === null && !from.allDay
  return wallKey(
    hasClockTime
      ? wall + to.startWall - from.startWall
      : wall + dayShift + to.startWall - newMidnight,
  )
}

/** The row itself when nothing differs. */
function withChanges<Row extends object>(row: Row, changes: object): Row {
  const differs = Object.entries(changes).some(
    ([field, value]) => Reflect.get(row, field) !== value,
  )
  return differs ? { ...row, ...changes } : row
}
