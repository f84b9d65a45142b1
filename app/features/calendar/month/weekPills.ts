import { at } from '@fendles/core/values/at'
import type { CalendarDay, DayThing } from '../calendarDays'
import { shortEventTime } from '../eventTimeWording'
import { type DayRest, type Mark, markOf } from './dayMark'
import { DAY, type LineHeights } from './weekLayout'
import { type WeekSpan, weekSpans } from './weekSpans'

type Box = { top: number; height: number }

export type Line = Box & {
  key: string
  thing: DayThing | Mark
  /** Shown below the event's name at zoom step 3, which has room for it. */
  time: string | null
}

type DayLines = { day: string; lines: Line[]; rest: DayRest }

export type WeekPills = { spans: (WeekSpan & Box)[]; days: DayLines[] }

type Layout = { height: number; lines: LineHeights; zone: string; showsTimes: boolean }

/**
 * The contents of a week at zoom steps 2 and 3: the names of events and tasks, with multi-day events across their
 * columns.
 */
export function weekPills(days: readonly CalendarDay[], layout: Layout): WeekPills {
  const { lines: size, height, zone } = layout
  const spans = weekSpans(days, zone).map((span) => ({
    ...span,
    top: size.date + span.lane * (size.event + DAY.lineGap),
    height: size.event,
  }))
  const spanEventIds = new Set(spans.map(({ event }) => event.id))
  const others = days.map((day) =>
    day.things
      .filter((thing) => thing.kind === 'task' || !spanEventIds.has(thing.event.id))
      .map((thing) => lineOf(thing, day.day, layout)),
  )
  const foot = height - DAY.foot
  const hidden = new Set<WeekSpan>()

  // If a multi-day event doesn't fit on one of its days, it is left out of the whole week.
  while (true) {
    const placed = days.map((day, column) => {
      const covering = spans.filter(({ from, to }) => from <= column && column <= to)
      const remaining = covering.filter((span) => !hidden.has(span))
      return placeDay({
        mark: markOf(day),
        covering,
        remaining,
        others: at(others, column),
        size,
        foot,
      })
    })
    const lowest = spans
      .filter((span) => placed.some(({ overflowing }) => overflowing.includes(span)))
      .reduce<WeekSpan | null>((low, span) => (low && low.lane > span.lane ? low : span), null)
    if (lowest === null) {
      return {
        spans: spans.filter((span) => !hidden.has(span)),
        days: placed.map(({ lines, rest }, column) => ({ day: at(days, column).day, lines, rest })),
      }
    }
    hidden.add(lowest)
  }
}

type Unplaced = Omit<Line, 'top'>

function lineOf(thing: DayThing, day: string, { lines, zone, showsTimes }: Layout): Unplaced {
  if (thing.kind === 'task') return { key: thing.key, thing, time: null, height: lines.task }
  const time = showsTimes ? shortEventTime(thing.event, day, zone) : null
  return { key: thing.key, thing, time, height: time === null ? lines.event : lines.timed }
}

type DayPlaces = {
  mark: Mark | null
  /** All multi-day events that include this day. */
  covering: readonly (WeekSpan & Box)[]
  /** `covering` without the events that have been left out of the week. */
  remaining: readonly (WeekSpan & Box)[]
  /** The day's other events, and its tasks. */
  others: readonly Unplaced[]
  size: LineHeights
  foot: number
}

type Placed = Omit<DayLines, 'day'> & {
  overflowing: readonly WeekSpan[]
}

function placeDay({ mark, covering, remaining, others, size, foot }: DayPlaces): Placed {
  const restTop = foot - size.more
  const markLine = mark && { key: mark, thing: mark, time: null, height: size.event }
  const all = markLine ? [...others, markLine] : others
  const allPlaced = placeLines(all, startBelow(remaining, size), foot)
  const everythingFits =
    covering.length === remaining.length &&
    remaining.every((span) => endOf(span) <= foot) &&
    allPlaced.length === all.length
  if (everythingFits) {
    return { lines: allPlaced, rest: { more: 0, mark: null, top: restTop }, overflowing: [] }
  }
  const fitting = remaining.filter((span) => endOf(span) <= restTop)
  const lines = placeLines(others, startBelow(fitting, size), restTop)
  return {
    lines,
    rest: {
      more: covering.length - fitting.length + others.length - lines.length,
      mark,
      top: restTop,
    },
    overflowing: remaining.filter((span) => !fitting.includes(span)),
  }
}

const endOf = ({ top, height }: Box) => top + height

function startBelow(spans: readonly Box[], { date }: LineHeights): number {
  return Math.max(date, ...spans.map((span) => endOf(span) + DAY.lineGap))
}

/** Leaves out the first line that doesn't fit and all lines after it, even shorter ones. */
function placeLines(lines: readonly Unplaced[], start: number, foot: number): Line[] {
  const placed: Line[] = []
  let top = start
  for (const line of lines) {
    if (top + line.height > foot) break
    placed.push({ ...line, top })
    top += line.height + DAY.lineGap
  }
  return placed
}
