import { DAY_MS, instantToWall, readableZone, wallToInstant } from '../../dates/zones'
import type { ThingId } from '../../ids/recordId'
import { compareTexts } from '../../values/compareTexts'
import type { EventTimes } from '../eventTimes'
import { occurrenceId } from './occurrenceId'
import { positionInSeries } from './positionInSeries'
import { occurrencesOfPlan, planOf } from './repeatPlan'
import { frameOf, occurrenceInstants, type SeriesFrame, zoneForLocalTimes } from './seriesFrame'
import {
  dayKeyOfWall,
  dayKeyToWall,
  instantKeyToMs,
  utcText,
  wallKey,
  wallKeyToWall,
} from './wallTime'

export type Series = EventTimes & { id: ThingId; repeatRule: string | null }

export type OccurrenceRow = EventTimes & {
  id: ThingId
  occurrenceOf: ThingId | null
  occurrenceStart: string | null
  hiddenInFendles: boolean
}

export type Occurrence<S, Row> = EventTimes & {
  id: ThingId
  series: S
  row: Row | null
  occurrenceStart: string
  startsAt: string
}

export type RepeatProblem = { kind: 'unreadable' | 'too_many'; reason: string }

type Instants = { start: number; end: number | null }
type Entry<S, Row> = { instants: Instants; occurrence: Occurrence<S, Row> }

/** Rules that exceed this aren't expanded. A rule from an invitation might repeat every second. */
const MAX_OCCURRENCES_PER_DAY = 48

/**
 * The occurrences of a series that overlap a range. Stored rows replace the computed occurrences
 * they belong to. If there is a problem (an invalid rule or too many occurrences), only the first
 * occurrence and the stored rows are returned.
 */
export function expandSeries<S extends Series, Row extends OccurrenceRow>(input: {
  series: S
  occurrenceRows: readonly Row[]
  from: string
  to: string
  viewerZone: string
}): { occurrences: Occurrence<S, Row>[]; problem: RepeatProblem | null } {
  const { series, occurrenceRows } = input
  const from = instantKeyToMs(input.from)
  const to = instantKeyToMs(input.to)
  const frame = frameOf(series)
  if (from === null || to === null || to <= from || !frame)
    return { occurrences: [], problem: null }
  const viewerZone = readableZone(input.viewerZone)
  const zone = zoneForLocalTimes(frame, viewerZone)
  const plan = planOf(frame, series.repeatRule)
  // A `wall` is a local time as a number: 9:00 has the milliseconds of 9:00 UTC.
  // Starts earlier, because an occurrence that begins before the range may reach into it.
  const fromWall = instantToWall(from, zone) - (frame.wallLength ?? 0) - DAY_MS
  const toWall = instantToWall(to, zone) + DAY_MS
  const computed = occurrencesOfPlan(plan, fromWall, toWall)
  const maxOccurrences = (MAX_OCCURRENCES_PER_DAY * (toWall - fromWall)) / DAY_MS
  const walls = computed !== null && computed.length <= maxOccurrences ? computed : null
  const rowsByStart = rowsOfSeries(series.id, occurrenceRows)

  const entries: Entry<S, Row>[] = []
  for (const wall of walls ?? [frame.startWall]) {
    const occurrenceStart = frame.allDay ? dayKeyOfWall(wall) : wallKey(wall)
    if (rowsByStart.has(occurrenceStart)) continue
    const instants = occurrenceInstants(frame, wall, viewerZone)
    if (!overlaps(instants, from, to)) continue
    const id = occurrenceId(series.id, positionInSeries(wall, frame, series.repeatRule))
    const { allDay, timezone } = series
    const times = { ...textsOf(instants), allDay, timezone }
    entries.push({ instants, occurrence: { id, series, row: null, occurrenceStart, ...times } })
  }
  for (const [occurrenceStart, row] of rowsByStart) {
    const instants = row.hiddenInFendles
      ? null
      : instantsOfRow(row, occurrenceStart, frame, viewerZone)
    if (!instants || !overlaps(instants, from, to)) continue
    const { id, allDay, timezone } = row
    const times = { ...textsOf(instants), allDay, timezone }
    entries.push({ instants, occurrence: { id, series, row, occurrenceStart, ...times } })
  }
  entries.sort(
    (a, b) => a.instants.start - b.instants.start || compareTexts(a.occurrence.id, b.occurrence.id),
  )
  return {
    occurrences: entries.map(({ occurrence }) => occurrence),
    problem: problemOf(plan.reason, walls),
  }
}

/** If several rows belong to the same occurrence, the one with the smallest id counts. */
function rowsOfSeries<Row extends OccurrenceRow>(seriesId: string, rows: readonly Row[]) {
  const byStart = new Map<string, Row>()
  for (const row of rows) {
    if (row.occurrenceOf !== seriesId || row.occurrenceStart === null) continue
    const other = byStart.get(row.occurrenceStart)
    if (!other || row.id < other.id) byStart.set(row.occurrenceStart, row)
  }
  return byStart
}

function instantsOfRow(
  row: OccurrenceRow,
  occurrenceStart: string,
  frame: SeriesFrame,
  viewerZone: string,
): Instants | null {
  if (row.startsAt !== null)
    return ownInstants(row, { isFloating: frame.zone === null, viewerZone })
  const wall = frame.allDay ? dayKeyToWall(occurrenceStart) : wallKeyToWall(occurrenceStart)
  return wall === null ? null : occurrenceInstants(frame, wall, viewerZone)
}

/**
 * The start and end stored in an occurrence's own row. In a floating series (same clock time in
 * every zone), the row contains clock times, unless it has its own time zone.
 */
export function ownInstants(
  { startsAt, endsAt, timezone }: EventTimes,
  series: { isFloating: boolean; viewerZone: string },
): Instants | null {
  const start = startsAt === null ? null : instantKeyToMs(startsAt)
  const end = endsAt === null ? null : instantKeyToMs(endsAt)
  if (start === null) return null
  if (!series.isFloating || timezone) return { start, end }
  return {
    start: wallToInstant(start, series.viewerZone),
    end: end === null ? null : wallToInstant(end, series.viewerZone),
  }
}

function overlaps({ start, end }: Instants, from: number, to: number): boolean {
  return start < to && (end === null || end <= start ? start >= from : end > from)
}

export function textsOf({ start, end }: Instants) {
  return { startsAt: utcText(start), endsAt: end === null ? null : utcText(end) }
}

function problemOf(reason: string | null, walls: number[] | null): RepeatProblem | null {
  if (reason !== null) return { kind: 'unreadable', reason }
  if (walls !== null) return null
  return {
    kind: 'too_many',
    reason: 'The repeat has more dates in this stretch than can be worked out.',
  }
}
