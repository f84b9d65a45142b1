import type { StepHeights } from './monthZoom'

/** The most that the small texts of the calendar grow with the person's text size. */
export const TEXT_MAX_SCALE = 1.15

/** Points in a day of the month: what grows with the text, at its normal size. */
const LINES = { date: 26, event: 16, task: 16, timed: 27, more: 13 }

/** The rest keeps its size. */
export const DAY = {
  /** Beside the first and the last day of a week. */
  gutter: 6,
  bar: 5,
  barGap: 2,
  /** The most bars of one day. */
  bars: 5,
  barMoreGap: 2,
  lineGap: 2,
  foot: 4,
}

/** The heights of what a day shows; `date` is the room of its number. */
export type LineHeights = typeof LINES

export function textScaleOf(fontScale: number): number {
  return Math.min(TEXT_MAX_SCALE, Math.max(1, fontScale))
}

export function lineHeightsFor(fontScale: number): LineHeights {
  const scale = textScaleOf(fontScale)
  const scaled = (height: number) => Math.ceil(height * scale)
  return {
    date: scaled(LINES.date),
    event: scaled(LINES.event),
    task: scaled(LINES.task),
    timed: scaled(LINES.timed),
    more: scaled(LINES.more),
  }
}

/** Room for one thing and for how many more there are. */
export function leastHeights({ date, event, timed, more }: LineHeights): StepHeights {
  return {
    1: date + DAY.bar + DAY.barMoreGap + more + DAY.foot,
    2: date + event + more + DAY.foot,
    3: date + timed + more + DAY.foot,
  }
}
