import type { CalendarDay, DayThing } from '../calendarDays'
import { type DayRest, type Mark, markOf } from './dayMark'
import { DAY, type LineHeights } from './weekLayout'
import { weekSpans } from './weekSpans'

export type Bar = { key: string; top: number; thing: DayThing | Mark }
export type DayBars = { day: string; bars: Bar[]; rest: DayRest }

type Layout = { height: number; lines: LineHeights; zone: string }

/** The contents of a week at zoom step 1: a coloured bar for each event and task. */
export function weekBars(days: readonly CalendarDay[], { height, lines, zone }: Layout): DayBars[] {
  const lanes = new Map(weekSpans(days, zone).map(({ event, lane }) => [event.id, lane]))
  const laneOf = (thing: DayThing) =>
    (thing.kind === 'event' ? lanes.get(thing.event.id) : undefined) ?? Number.POSITIVE_INFINITY
  const foot = height - DAY.foot
  const topOf = (bar: number) => lines.date + bar * (DAY.bar + DAY.barGap)
  const endOf = (bars: number) => (bars === 0 ? lines.date : topOf(bars - 1) + DAY.bar)

  return days.map((day) => {
    // Multi-day events come first, in the same order every day.
    const things = [...day.things].sort((a, b) => orderOf(laneOf(a), laneOf(b)))
    const mark = markOf(day)
    const all: Bar['thing'][] = mark ? [...things, mark] : things
    const fits = all.length <= DAY.bars && endOf(all.length) <= foot
    const room = foot - DAY.barMoreGap - lines.more
    let count = Math.min(DAY.bars, things.length)
    while (!fits && count > 0 && endOf(count) > room) count--
    const drawn = fits ? all : things.slice(0, count)
    return {
      day: day.day,
      bars: drawn.map((thing, index) => ({
        key: typeof thing === 'string' ? thing : thing.key,
        top: topOf(index),
        thing,
      })),
      rest: {
        more: fits ? 0 : things.length - count,
        mark: fits ? null : mark,
        top: endOf(drawn.length) + (drawn.length > 0 ? DAY.barMoreGap : 0),
      },
    }
  })
}

/** Two infinite values count as equal. Subtracting them would give NaN. */
function orderOf(a: number, b: number): number {
  return a === b ? 0 : a - b
}
