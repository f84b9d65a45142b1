import { minuteClockWording, minuteRangeWording } from '@fendles/app/base/dates/whenWording'
import { MINUTES_PER_DAY } from '@fendles/core/dates/dayMinutes'

/** A part of the day, in minutes. */
export type Minutes = { from: number; to: number }

export type QuietPeriod = 'morning' | 'night'

export type DaySegment =
  (Minutes & { kind: 'hours' }) | (Minutes & { kind: 'fold'; quietPeriod: QuietPeriod })

const quietPeriods: Record<QuietPeriod, Minutes> = {
  morning: { from: 0, to: 7 * 60 },
  night: { from: 23 * 60, to: MINUTES_PER_DAY },
}

/** If an event takes place in quiet hours, at least this many minutes before and after it are shown too. */
const PADDING_MINUTES = 60

/** Divides the day into shown and folded hours. */
export function daySegments(
  busy: readonly Minutes[],
  opened: readonly string[] = [],
): DaySegment[] {
  const folds = (['morning', 'night'] as const)
    .filter((period) => !opened.includes(period))
    .flatMap((period) => foldsOf(period, busy))
  const segments: DaySegment[] = []
  let drawnFrom = 0
  for (const fold of folds) {
    if (fold.from > drawnFrom) segments.push({ kind: 'hours', from: drawnFrom, to: fold.from })
    segments.push(fold)
    drawnFrom = fold.to
  }
  if (drawnFrom < MINUTES_PER_DAY) {
    segments.push({ kind: 'hours', from: drawnFrom, to: MINUTES_PER_DAY })
  }
  return segments
}

function foldsOf(period: QuietPeriod, busy: readonly Minutes[]): DaySegment[] {
  const { from, to } = quietPeriods[period]
  const folds: DaySegment[] = []
  let quietFrom = from
  const shownHours = busy
    .filter((one) => one.from < to && one.to > from)
    .map((one) => ({
      from: wholeHour(one.from, Math.floor) - PADDING_MINUTES,
      to: wholeHour(one.to, Math.ceil) + PADDING_MINUTES,
    }))
    .sort((a, b) => a.from - b.from)
  for (const stretch of [...shownHours, { from: to, to }]) {
    const quietTo = Math.min(stretch.from, to)
    if (quietTo > quietFrom)
      folds.push({ kind: 'fold', quietPeriod: period, from: quietFrom, to: quietTo })
    quietFrom = Math.max(quietFrom, stretch.to)
  }
  return folds
}

function wholeHour(minute: number, round: (hours: number) => number): number {
  return round(minute / 60) * 60
}

export function foldWording({ from, to }: Minutes): string {
  if (from === 0) return `before ${minuteClockWording(to)}, nothing`
  if (to === MINUTES_PER_DAY) return `after ${minuteClockWording(from)}, nothing`
  return `${minuteRangeWording(from, to)}, nothing`
}
