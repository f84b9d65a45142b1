import type { DayRange } from '../../dates/dayRange'
import { DAY_MS } from '../../dates/zones'
import type { ThingId } from '../../ids/recordId'
import { compareTexts } from '../../values/compareTexts'
import { groupBy } from '../../values/groupBy'
import { eventReadWindow } from '../eventDays'
import type { EventTimes } from '../eventTimes'
import { periodsBetween } from '../readPeriods'
import type { EventDatesCache, SeriesPeriod } from './eventDatesCache'
import {
  expandSeries,
  type OccurrenceRow,
  ownInstants,
  type RepeatProblem,
  type Series,
  textsOf,
} from './expandSeries'
import { isFloating } from './seriesFrame'
import { instantKeyToMs } from './wallTime'

/** A one-off event, a series, or the stored row of one date of a series. */
export type EventRow = Series & OccurrenceRow & { repeatUntil: string | null }

export type EventDate<Row> = EventTimes & {
  id: ThingId
  startsAt: string
  /** The date's own row if it has one, otherwise the row of the event or series. */
  row: Row
  series: Row | null
  dateRow: Row | null
  occurrenceStart: string | null
}

type Request<Row> = {
  rows: readonly Row[]
  fromDay: string
  toDay: string
  viewerZone?: string
  isHidden?: (row: Row) => boolean
  cache?: EventDatesCache
  onUnexpandable?: (series: Row, problem: RepeatProblem) => void
}

type SeriesRead<Row> = Request<Row> & { viewerZone: string; window: { from: string; to: string } }

type TimeRange = { from: number; to: number }

/** Also returns dates up to two days before and after the given days (see `eventReadWindow`). */
export function eventDatesInRange<Row extends EventRow>(request: Request<Row>): EventDate<Row>[] {
  const { rows, fromDay, toDay, viewerZone = 'UTC', isHidden = () => false } = request
  const window = eventReadWindow(fromDay, toDay, viewerZone)
  const stretch = { from: Date.parse(window.from), to: Date.parse(window.to) }
  const dateRows = rows.filter(isDateRow)
  const events = rows.filter((row) => !isDateRow(row))
  const visible = events.filter((row) => !isHidden(row))
  const expanded = visible.filter((row) => row.repeatRule && reaches(row, stretch))
  const handledSeries = new Set([...events.filter(isHidden), ...expanded].map(({ id }) => id))
  const visibleById = new Map(visible.map((row) => [row.id, row]))
  const rowsBySeries = groupBy(dateRows, ({ occurrenceOf }) => occurrenceOf)
  const remainingRows = dateRows.filter(
    (row) =>
      !(row.occurrenceOf && handledSeries.has(row.occurrenceOf)) &&
      !row.hiddenInFendles &&
      !isHidden(row),
  )
  const read = { ...request, viewerZone, window }
  return sortDatesInRange(
    [
      ...visible.filter((row) => !row.repeatRule).flatMap(dateOfEvent),
      ...expanded.flatMap((row) => datesOfSeries(row, rowsBySeries.get(row.id) ?? [], read)),
      ...remainingRows.flatMap((row) =>
        dateOfRemainingRow(
          row,
          (row.occurrenceOf && visibleById.get(row.occurrenceOf)) || null,
          viewerZone,
        ),
      ),
    ],
    stretch,
  )
}

function isDateRow({ occurrenceOf, occurrenceStart }: OccurrenceRow): boolean {
  return Boolean(occurrenceOf && occurrenceStart)
}

function reaches(series: EventRow, { from, to }: TimeRange): boolean {
  const { startsAt, repeatUntil } = series
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  const end = repeatUntil === null ? null : instantKeyToMs(repeatUntil)
  const latestStart = to + (isFloating(series) ? DAY_MS : 0)
  return start !== null && start < latestStart && (end === null || end >= from)
}

function datesOfSeries<Row extends EventRow>(
  series: Row,
  dateRows: readonly Row[],
  { fromDay, toDay, viewerZone, window, cache, onUnexpandable }: SeriesRead<Row>,
): EventDate<Row>[] {
  const rowsById = new Map(dateRows.map((row) => [row.id, row]))
  const fingerprint = fingerprintOf(series, dateRows, viewerZone)
  const periods = periodsBetween(fromDay, toDay).map(({ key: periodKey, firstDay, lastDay }) => {
    const key = [series.id, periodKey, viewerZone].join('\0')
    const cached = cache?.get(key, fingerprint)
    const from = fromDay > firstDay ? fromDay : firstDay
    const to = toDay < lastDay ? toDay : lastDay
    if (cached && cached.from <= from && cached.to >= to) return cached
    // A period is half a year. Only its requested days are computed, because a calendar may show hundreds of series.
    const fresh = expandDays(series, dateRows, viewerZone, {
      from: cached && cached.from < from ? cached.from : from,
      to: cached && cached.to > to ? cached.to : to,
    })
    cache?.put(key, fingerprint, fresh)
    return fresh
  })
  const problem = periods.find((period) => period.problem)?.problem
  if (problem) onUnexpandable?.(series, problem)
  return periods
    .flatMap(({ dates }) => dates)
    .filter(
      // A cached period may contain many more dates. ISO times can be compared as texts.
      ({ startsAt, endsAt }) => startsAt < window.to && (endsAt ?? startsAt) >= window.from,
    )
    .map(({ rowId, ...date }) => {
      const dateRow = (rowId !== null && rowsById.get(rowId)) || null
      return { ...date, row: dateRow ?? series, series, dateRow }
    })
}

function expandDays(
  series: EventRow,
  occurrenceRows: readonly EventRow[],
  viewerZone: string,
  days: DayRange,
): SeriesPeriod {
  const window = eventReadWindow(days.from, days.to, viewerZone)
  const { occurrences, problem } = expandSeries({ series, occurrenceRows, ...window, viewerZone })
  const dates = occurrences.map(({ row, series: _series, ...date }) => ({
    ...date,
    rowId: row?.id ?? null,
  }))
  return { ...days, problem, dates }
}

function fingerprintOf(series: EventRow, dateRows: readonly EventRow[], viewerZone: string) {
  const { repeatRule, timezone } = series
  const rowTexts = dateRows
    .map((row) =>
      [row.occurrenceStart, row.id, ...timeTexts(row), row.hiddenInFendles ? 'h' : ''].join('|'),
    )
    .sort(compareTexts)
  const zoneTexts = [timezone, timezone ? '' : viewerZone]
  return [repeatRule, ...timeTexts(series), ...zoneTexts, ...rowTexts].join('\u0001')
}

function timeTexts({ startsAt, endsAt, allDay, timezone }: EventTimes) {
  return [startsAt, endsAt, allDay ? '1' : '0', timezone]
}

function dateOfEvent<Row extends EventRow>(row: Row): EventDate<Row>[] {
  const { id, startsAt, endsAt, allDay, timezone } = row
  if (startsAt === null) return []
  const times = { startsAt, endsAt, allDay, timezone }
  return [{ id, row, series: null, dateRow: null, occurrenceStart: null, ...times }]
}

/** A stored date whose series has no computed dates in this range, or isn't among the rows. */
function dateOfRemainingRow<Row extends EventRow>(
  row: Row,
  series: Row | null,
  viewerZone: string,
): EventDate<Row>[] {
  const instants = ownInstants(row, { isFloating: isFloating(series ?? row), viewerZone })
  if (instants === null) return []
  const { id, occurrenceStart, allDay, timezone } = row
  const times = { ...textsOf(instants), allDay, timezone }
  return [{ id, row, series, dateRow: row, occurrenceStart, ...times }]
}

function sortDatesInRange<Row>(
  dates: readonly EventDate<Row>[],
  { from, to }: TimeRange,
): EventDate<Row>[] {
  const byId = new Map<string, { start: number; date: EventDate<Row> }>()
  for (const date of dates) {
    const start = instantKeyToMs(date.startsAt)
    if (start === null || byId.has(date.id)) continue
    const end = date.endsAt === null ? null : instantKeyToMs(date.endsAt)
    if (start < to && (end ?? start) >= from) byId.set(date.id, { start, date })
  }
  return [...byId.values()]
    .sort((a, b) => a.start - b.start || compareTexts(a.date.id, b.date.id))
    .map(({ date }) => date)
}
