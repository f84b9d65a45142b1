import type { DayRange } from '../../dates/dayRange'
import { DAY_MS } from '../../dates/zones'
import type { ThingId } from '../../ids/recordId'
import { compareTexts } from '../../values/compareTexts'
import { groupBy } from '../../values/groupBy'
import { eventReadWindow } from '../eventDays'
import type { EventTimes } from '../eventTimes'
import { periodsBetween } from '../readPeriods'
import {
  expandSeries,
  type OccurrenceRow,
  ownInstants,
  type RepeatProblem,
  type Series,
  textsOf,
} from './expandSeries'
import type { OccurrenceCache, SeriesPeriod } from './occurrenceCache'
import { isFloating } from './seriesFrame'
import { instantKeyToMs } from './wallTime'

/** The row of a single event, of a series, or of one occurrence of a series. */
export type EventRow = Series & OccurrenceRow & { repeatUntil: string | null }

/** A single event, or one occurrence of a series. */
export type EventOccurrence<Row> = EventTimes & {
  id: ThingId
  startsAt: string
  /** The occurrence's own row if it has one, otherwise the row of the event or series. */
  row: Row
  series: Row | null
  ownRow: Row | null
  occurrenceStart: string | null
}

type Request<Row> = {
  rows: readonly Row[]
  fromDay: string
  toDay: string
  viewerZone?: string
  isHidden?: (row: Row) => boolean
  cache?: OccurrenceCache
  onUnexpandable?: (series: Row, problem: RepeatProblem) => void
}

type SeriesRead<Row> = Request<Row> & { viewerZone: string; window: { from: string; to: string } }

type TimeRange = { from: number; to: number }

/**
 * Returns the events and the occurrences of series from `fromDay` to `toDay`, and also those up to
 * two days before and after (see `eventReadWindow`).
 */
export function occurrencesInRange<Row extends EventRow>(
  request: Request<Row>,
): EventOccurrence<Row>[] {
  const { rows, fromDay, toDay, viewerZone = 'UTC', isHidden = () => false } = request
  const window = eventReadWindow(fromDay, toDay, viewerZone)
  const stretch = { from: Date.parse(window.from), to: Date.parse(window.to) }
  const occurrenceRows = rows.filter(isOccurrenceRow)
  const events = rows.filter((row) => !isOccurrenceRow(row))
  const visible = events.filter((row) => !isHidden(row))
  const expanded = visible.filter((row) => row.repeatRule && reaches(row, stretch))
  const handledSeries = new Set([...events.filter(isHidden), ...expanded].map(({ id }) => id))
  const visibleById = new Map(visible.map((row) => [row.id, row]))
  const rowsBySeries = groupBy(occurrenceRows, ({ occurrenceOf }) => occurrenceOf)
  const remainingRows = occurrenceRows.filter(
    (row) =>
      !(row.occurrenceOf && handledSeries.has(row.occurrenceOf)) &&
      !row.hiddenInFendles &&
      !isHidden(row),
  )
  const read = { ...request, viewerZone, window }
  return sortOccurrences(
    [
      ...visible.filter((row) => !row.repeatRule).flatMap(singleOccurrence),
      ...expanded.flatMap((row) => occurrencesOfSeries(row, rowsBySeries.get(row.id) ?? [], read)),
      ...remainingRows.flatMap((row) =>
        occurrenceOfRemainingRow(
          row,
          (row.occurrenceOf && visibleById.get(row.occurrenceOf)) || null,
          viewerZone,
        ),
      ),
    ],
    stretch,
  )
}

function isOccurrenceRow({ occurrenceOf, occurrenceStart }: OccurrenceRow): boolean {
  return Boolean(occurrenceOf && occurrenceStart)
}

function reaches(series: EventRow, { from, to }: TimeRange): boolean {
  const { startsAt, repeatUntil } = series
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  const end = repeatUntil === null ? null : instantKeyToMs(repeatUntil)
  const latestStart = to + (isFloating(series) ? DAY_MS : 0)
  return start !== null && start < latestStart && (end === null || end >= from)
}

function occurrencesOfSeries<Row extends EventRow>(
  series: Row,
  occurrenceRows: readonly Row[],
  { fromDay, toDay, viewerZone, window, cache, onUnexpandable }: SeriesRead<Row>,
): EventOccurrence<Row>[] {
  const rowsById = new Map(occurrenceRows.map((row) => [row.id, row]))
  const fingerprint = fingerprintOf(series, occurrenceRows, viewerZone)
  const periods = periodsBetween(fromDay, toDay).map(({ key: periodKey, firstDay, lastDay }) => {
    const key = [series.id, periodKey, viewerZone].join('\0')
    const cached = cache?.get(key, fingerprint)
    const from = fromDay > firstDay ? fromDay : firstDay
    const to = toDay < lastDay ? toDay : lastDay
    if (cached && cached.from <= from && cached.to >= to) return cached
    // A period is half a year. Only its requested days are computed, because a calendar may show hundreds of series.
    const fresh = expandDays(series, occurrenceRows, viewerZone, {
      from: cached && cached.from < from ? cached.from : from,
      to: cached && cached.to > to ? cached.to : to,
    })
    cache?.put(key, fingerprint, fresh)
    return fresh
  })
  const problem = periods.find((period) => period.problem)?.problem
  if (problem) onUnexpandable?.(series, problem)
  return periods
    .flatMap(({ occurrences }) => occurrences)
    .filter(
      // A cached period may contain many more occurrences. ISO times can be compared as texts.
      ({ startsAt, endsAt }) => startsAt < window.to && (endsAt ?? startsAt) >= window.from,
    )
    .map(({ rowId, ...occurrence }) => {
      const ownRow = (rowId !== null && rowsById.get(rowId)) || null
      return { ...occurrence, row: ownRow ?? series, series, ownRow }
    })
}

function expandDays(
  series: EventRow,
  occurrenceRows: readonly EventRow[],
  viewerZone: string,
  days: DayRange,
): SeriesPeriod {
  const window = eventReadWindow(days.from, days.to, viewerZone)
  const expanded = expandSeries({ series, occurrenceRows, ...window, viewerZone })
  const occurrences = expanded.occurrences.map(({ row, series: _series, ...occurrence }) => ({
    ...occurrence,
    rowId: row?.id ?? null,
  }))
  return { ...days, problem: expanded.problem, occurrences }
}

function fingerprintOf(series: EventRow, occurrenceRows: readonly EventRow[], viewerZone: string) {
  const { repeatRule, timezone } = series
  const rowTexts = occurrenceRows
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

function singleOccurrence<Row extends EventRow>(row: Row): EventOccurrence<Row>[] {
  const { id, startsAt, endsAt, allDay, timezone } = row
  if (startsAt === null) return []
  const times = { startsAt, endsAt, allDay, timezone }
  return [{ id, row, series: null, ownRow: null, occurrenceStart: null, ...times }]
}

/**
 * Handles the row of an occurrence if `occurrencesOfSeries` doesn't, for example because the series
 * ended before the range.
 */
function occurrenceOfRemainingRow<Row extends EventRow>(
  row: Row,
  series: Row | null,
  viewerZone: string,
): EventOccurrence<Row>[] {
  const instants = ownInstants(row, { isFloating: isFloating(series ?? row), viewerZone })
  if (instants === null) return []
  const { id, occurrenceStart, allDay, timezone } = row
  const times = { ...textsOf(instants), allDay, timezone }
  return [{ id, row, series, ownRow: row, occurrenceStart, ...times }]
}

function sortOccurrences<Row>(
  occurrences: readonly EventOccurrence<Row>[],
  { from, to }: TimeRange,
): EventOccurrence<Row>[] {
  const byId = new Map<string, { start: number; occurrence: EventOccurrence<Row> }>()
  for (const occurrence of occurrences) {
    const start = instantKeyToMs(occurrence.startsAt)
    if (start === null || byId.has(occurrence.id)) continue
    const end = occurrence.endsAt === null ? null : instantKeyToMs(occurrence.endsAt)
    if (start < to && (end ?? start) >= from) byId.set(occurrence.id, { start, occurrence })
  }
  return [...byId.values()]
    .sort((a, b) => a.start - b.start || compareTexts(a.occurrence.id, b.occurrence.id))
    .map(({ occurrence }) => occurrence)
}
