import type { PhoneEvent } from '@fendles/client/phone-calendar/phoneCalendarPort'
import type { EventWhen } from '@fendles/core/events/eventTimes'

/** What the owner of a phone does in its calendar, and the app never does. */
export type PhoneOwner = {
  /** Gives its id. */
  addCalendar(calendar: { title: string; colour?: string }): Promise<string>
  /** With all its events. */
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
  /** On how many weeks it is. */
  repeatWeeklyTimes?: number
}

/** Null where there is no calendar that the app could read. */
export const phoneOwner: PhoneOwner | null = null
