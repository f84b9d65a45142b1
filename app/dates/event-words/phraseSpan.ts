import { shiftDay } from '@fendles/core/dates/dayKeys'
import type { DateHighlight, HighlightWall } from '@fendles/core/dates/phrases/dateHighlights'
import { type DayMinute, lengthOf, MINUTES_PER_DAY, spanBetween, type TimedSpan } from '../whenSpan'

export function firstDayOf({ startWall }: DateHighlight): string {
  return dayOf(startWall)
}

/** "Friday until midnight" doesn't reach Saturday. */
export function lastDayOf({ startWall, endWall = startWall, endHasTime }: DateHighlight): string {
  const endsAtMidnight = endHasTime && endWall.hour === 0 && endWall.minute === 0
  return shiftDay(dayOf(endWall), endsAtMidnight ? -1 : 0)
}

/** From one clock time to another, for a phrase that names both. */
export function clockSpanOf({ startWall, endWall, endHasTime }: DateHighlight): TimedSpan | null {
  return endWall && endHasTime ? spanBetween(dayMinuteOf(startWall), dayMinuteOf(endWall)) : null
}

/** Whether a phrase names a stretch of days and not just hours. */
export function lastsDays(phrase: DateHighlight): boolean {
  const span = clockSpanOf(phrase)
  return span ? lengthOf(span) >= MINUTES_PER_DAY : phrase.endWall !== undefined
}

function dayMinuteOf(wall: HighlightWall): DayMinute {
  return { day: dayOf(wall), minute: wall.hour * 60 + wall.minute }
}

function dayOf({ year, month, day }: HighlightWall): string {
  return new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10)
}
