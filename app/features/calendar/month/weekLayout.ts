import type { StepHeights } from './monthZoom'

/** Where there is little room, texts grow with the person's text size only up to this factor. */
export const TEXT_MAX_SCALE = 1.15

/** The heights of lines in a day of the month view at normal text size. They grow with the text. */
const LINES = { date: 26, event: 16, task: 16, timed: 27, more: 13 }

/** Sizes that don't depend on the text size. */
export const DAY = {
  /** The space before the first and after the last day of a week. */
  gutter: 6,
  bar: 5,
  barGap: 2,
  /** The maximum number of bars per day. */
  bars: 5,
  barMoreGap: 2,
  lineGap: 2,
  foot: 4,
}

/** `date` is the line with the day's number. */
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

/** The minimum height of a week at each zoom step. Fits one event and a count such as "+3". */
export function minStepHeights({ date, event, timed, more }: LineHeights): StepHeights {
  return {
    1: date + DAY.bar + DAY.barMoreGap + more + DAY.foot,
    2: date + event + more + DAY.foot,
    3: date + timed + more + DAY.foot,
  }
}
