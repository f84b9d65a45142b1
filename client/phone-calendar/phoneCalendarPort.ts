import type { EventWhen } from '@fendles/core/events/eventTimes'

/**
 * The calendar that a phone itself keeps. Every call fails with a `PhoneCalendarError`. Whole days
 * are days here, never instants, so that no journey can move them.
 */
export type PhoneCalendar = {
  permission(): Promise<CalendarPermission>
  /** Asks the person, where the phone still lets the app ask. */
  requestPermission(): Promise<CalendarPermission>
  listCalendars(): Promise<ListedCalendar[]>
  /** What happens between the two instants. Repeating events come date by date. */
  listEvents(wanted: EventsWanted): Promise<PhoneEvent[]>
  /** Looks for one event, wherever it has been moved to. */
  findEvent(event: PhoneEventRef): Promise<PhoneEvent | null>
  /** The first date of a repeating event. */
  findSeriesStart(series: { calendarId: string; id: string }): Promise<PhoneEvent | null>
  readGuests(event: PhoneEventRef): Promise<PhoneGuest[]>
  /** The event carries the mark until `removeMark`, whatever becomes of it there. */
  createEvent(calendarId: string, fields: PhoneEventFields, mark: string): Promise<PhoneEvent>
  removeMark(event: PhoneEventRef): Promise<void>
  /** Changes the given fields of this one date, or of all later ones too. */
  updateEvent(
    event: PhoneEventRef,
    fields: Partial<PhoneEventFields>,
    dates: 'this' | 'this_and_later',
  ): Promise<PhoneEvent>
  /** Deletes this one date. */
  deleteEvent(event: PhoneEventRef): Promise<void>
}

export type CalendarPermission =
  | 'allowed'
  /** Nobody has been asked yet. */
  | 'undetermined'
  | 'write_only'
  | 'denied'
  /** The phone lets no app near its calendar. */
  | 'restricted'

export type ListedCalendar = {
  id: string
  title: string
  colour: string
  readOnly: boolean
  /** The phone's own word. "birthdays" and "subscribed" are those that nobody writes. */
  type: string
  /** The account that holds it. */
  sourceName: string | null
}

type EventsWanted = { calendarIds: readonly string[]; from: string; to: string }

export type PhoneEventFields = {
  title: string
  when: EventWhen
  location: string | null
  url: string | null
}

export type PhoneEvent = PhoneEventFields & {
  /** All dates of a repeating event share one. */
  id: string
  calendarId: string
  /** When the series would have this date, as an instant or a day. Null for a single event. */
  originalStart: string | null
  modifiedAt: string | null
  mark: string | null
}

/** Names one event, or one date of a repeating one. */
export type PhoneEventRef = Pick<PhoneEvent, 'id' | 'calendarId' | 'originalStart'> & {
  /** When it was last seen. */
  when: EventWhen
}

export type PhoneGuest = {
  name: string
  /** Whether it is the owner of the phone. */
  isSelf: boolean
  answer: 'accepted' | 'declined' | 'maybe' | 'unanswered'
}

export class PhoneCalendarError extends Error {
  override name = 'PhoneCalendarError'
  readonly kind: 'permission' | 'not_found' | 'store'

  constructor(kind: PhoneCalendarError['kind'], message: string, options?: ErrorOptions) {
    super(message, options)
    this.kind = kind
  }
}
