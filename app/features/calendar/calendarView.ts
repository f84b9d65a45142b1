import type { CalendarDays } from './calendarDays'

/** The props that the month view and the timeline have in common. */
export type CalendarViewProps = {
  days: CalendarDays
  todayKey: string
  /** The day that the calendar is currently at. */
  day: string
  /** Another view moved the calendar to this day, so this view has to scroll there. */
  follows: boolean
  /**
   * The day that the person chose to go to. Each choice creates a new object, so that the same day can be chosen again.
   */
  dayRequest: { day: string }
  isInFront: boolean
  onMove(to: Moved): void
}

export type Moved = { month: string; day?: string }
