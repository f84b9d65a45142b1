import type { PhoneEvent } from '@fendles/client/phone-calendar/phoneCalendarPort'
import type { EventWhen } from '@fendles/core/events/eventTimes'

/** Changes the phone's calendar as a person would in the calendar app, for testing the sync. */
export type PhoneOwner = {
  /** Returns the calendar's id. */
  addCalendar(calendar: { title: string; colour?: string }): Promise<string>
  /** Also deletes all of its events. */
  removeCalendar(id: string): Promise<void>
  addEvents(calendarId: string, events: readonly SeedEvent[]): Promise<void>
  renameEvents(events: readonly { event: PhoneEvent; title: string }[]): Promise<void>
  moveToCalendar(event: PhoneEvent, calendarId: string): Promise<void>
}

export type SeedEvent = {
  title: string
  when: EventWhen
  location?: string
  url?: string
  /** If set, the event takes place this many times, once a week. */
  repeatWeeklyTimes?: number
}

/** Null on Android, where the app can't use the phone's calendar. */
export const phoneOwner: PhoneOwner | null = null
