import { monthKeyOfDay, shiftMonth } from '@fendles/core/dates/dayKeys'
import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import { eventReadWindow } from '@fendles/core/events/eventDays'
import type { Span } from '@fendles/core/events/phone-calendar/calendarFields'
import { type Period, periodOfDay, periodsBetween } from '@fendles/core/events/readPeriods'

/** A half-year of the phone's calendar, plus a few days around it for other time zones. */
export type ReadWindow = { key: string; from: number; to: number }

export function windowsToRead(
  today: string,
  days: Iterable<string>,
  zone: string,
): Map<string, ReadWindow> {
  const month = monthKeyOfDay(periodOfDay(today).firstDay)
  const neighbours = [-6, 6].map((months) => `${shiftMonth(month, months)}-01`)
  const periods = [today, ...neighbours, ...days].map(periodOfDay)
  return new Map(periods.map((period) => [period.key, windowOf(period, zone)]))
}

function windowOf({ key, firstDay, lastDay }: Period, zone: string): ReadWindow {
  const { from, to } = eventReadWindow(firstDay, lastDay, zone)
  return { key, from: Date.parse(from), to: Date.parse(to) }
}

/** The half-years whose `ReadWindow` overlaps the event. */
export function periodsOfSpan({ start, end }: Span, zone: string): string[] {
  const margin = 2 * DAY_MS
  const lastInstant = Math.max(start, end - 1)
  const days = [start - margin, lastInstant + margin].map((time) => dayKeyInZone(time, zone))
  return periodsBetween(days[0] ?? '', days[1] ?? '').map(({ key }) => key)
}
