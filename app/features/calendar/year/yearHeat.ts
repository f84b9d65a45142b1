import { monthKeysOfYear, parseDayKey, weekdayColumn } from '@fendles/core/dates/dayKeys'
import { monthAbbrev } from '@fendles/core/dates/dayWording'
import { twoDigits } from '@fendles/core/values/twoDigits'
import type { CalendarDay, CalendarDays } from '../calendarDays'
import { countUnlessZero } from '../daySpoken'
import { daysInMonth } from '../month/monthList'

/** How full a day is, counting events, tasks and saved notes: 0 for nothing, 3 for more than four. */
export type Heat = 0 | 1 | 2 | 3

export type YearDay = { day: string; heat: Heat; isToday: boolean }

export type YearMonth = {
  monthKey: string
  name: string
  isCurrent: boolean
  /** The weekday of the month's first day. 0 is Monday. */
  firstColumn: number
  days: readonly YearDay[]
  spokenLabel: string
}

/** `days` is null until everything has been read. */
export function yearHeat(year: number, days: CalendarDays | null, todayKey: string): YearMonth[] {
  return monthKeysOfYear(year).map((monthKey) => {
    const keys = Array.from(
      { length: daysInMonth(monthKey) },
      (_, index) => `${monthKey}-${twoDigits(index + 1)}`,
    )
    const isCurrent = todayKey.startsWith(monthKey)
    const name = monthAbbrev(monthKey)
    const contents = days && keys.map(days)
    return {
      monthKey,
      name,
      isCurrent,
      firstColumn: weekdayColumn(parseDayKey(`${monthKey}-01`)),
      days: keys.map((day, index) => ({
        day,
        heat: heatOf(contents?.[index]),
        isToday: day === todayKey,
      })),
      spokenLabel: [name, isCurrent && 'this month', contents && countsWording(contents)]
        .filter(Boolean)
        .join(', '),
    }
  })
}

function heatOf(day: CalendarDay | undefined): Heat {
  if (day === undefined) return 0
  const count = day.things.length + day.doneUnlisted + day.savedNotes
  if (count === 0) return 0
  if (count <= 2) return 1
  return count <= 4 ? 2 : 3
}

function countsWording(days: readonly CalendarDay[]): string {
  const things = days.flatMap((day) => day.things)
  // A multi-day event counts once.
  const events = new Set(things.flatMap((one) => (one.kind === 'event' ? [one.event.id] : [])))
  const listed = things.filter(({ kind }) => kind === 'task').length
  const sum = (count: (day: CalendarDay) => number) =>
    days.reduce((all, day) => all + count(day), 0)
  const counts = [
    countUnlessZero(events.size, 'event'),
    countUnlessZero(listed + sum(({ doneUnlisted }) => doneUnlisted), 'task'),
    countUnlessZero(
      sum(({ savedNotes }) => savedNotes),
      'note',
    ),
  ]
  return counts.filter(Boolean).join(', ') || 'nothing'
}

/** The day to open when the person chooses a month. */
export function dayInMonth(monthKey: string, day: string): string {
  return day.startsWith(monthKey) ? day : `${monthKey}-01`
}
