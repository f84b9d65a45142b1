import type { CalendarDays } from './calendarDays'

/** What each view of the calendar knows of where it is, and tells. */
export type CalendarViewProps = {
  days: CalendarDays
  todayKey: string
  /** Where the calendar is. */
  day: string
  /** Another view brought it there. */
  follows: boolean
  /** Where somebody asked it to go. Another object each time, also for the same day. */
  asked: { day: string }
  isInFront: boolean
  /** The view in front was scrolled to another month, or to another day. */
  onMove(to: Moved): void
}

export type Moved = { month: string; day?: string }
