import type { EventWhen } from '@fendles/core/events/eventTimes'

/**
 * The phone's own calendar. Failed calls throw a `PhoneCalendarError`. All-day events have days instead of instants, so
 * that changing time zones can't move them.
 */
export type PhoneCalendar = {
  permission(): Promise<CalendarPermission>
  /** Asks the person, if the phone still allows that. */
  requestPermission(): Promise<CalendarPermission>
  listCalendars(): Promise<ListedCalendar[]>
  /** Lists each occurrence of a repeating event separately. */
  listEvents(wanted: EventsWanted): Promise<PhoneEvent[]>
  /** Finds one event, even if it has been moved by up to a month. */
  findEvent(event: PhoneEventRef): Promise<PhoneEvent | null>
  /**
   * Finds the first occurrence of a series. If only this occurrence was renamed or moved, returns
   * the series' title and time instead, so that changing the series doesn't also rename or move the
   * other occurrences.
   */
  findSeriesStart(series: { calendarId: string; id: string }): Promise<PhoneEvent | null>
  readGuests(event: PhoneEventRef): Promise<PhoneGuest[]>
  /**
   * Stores `mark` in the event. If the app is killed before it stores the event's id, the mark
   * identifies the event. The mark stays until `removeMark` is called, even if someone renames or
   * moves the event on the phone.
   */
  createEvent(calendarId: string, fields: PhoneEventFields, mark: string): Promise<PhoneEvent>
  removeMark(event: PhoneEventRef): Promise<void>
  updateEvent(
    event: PhoneEventRef,
    fields: Partial<PhoneEventFields>,
    scope: 'this' | 'this_and_later',
  ): Promise<PhoneEvent>
  /** If the event repeats, deletes only this occurrence. */
  deleteEvent(event: PhoneEventRef): Promise<void>
}

export type CalendarPermission =
  | 'allowed'
  | 'undetermined'
  | 'write_only'
  | 'denied'
  /** The app can't read calendars on this device. */
  | 'restricted'

export type ListedCalendar = {
  id: string
  title: string
  colour: string
  readOnly: boolean
  /** The type as the phone reports it. "birthdays" and "subscribed" calendars can't be edited. */
  type: string
  /** The account that the calendar belongs to. */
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
  /** Shared by all occurrences of a repeating event. */
  id: string
  calendarId: string
  /**
   * When this occurrence of a repeating event was originally scheduled, as an instant or a day.
   * Null for a single event.
   */
  originalStart: string | null
  /**
   * Whether someone has changed only this occurrence of a repeating event. Phones then give it an id of its own, and
   * may report its new start as its original one.
   */
  isDetached: boolean
  modifiedAt: string | null
  mark: string | null
}

/** Identifies a single event, or one occurrence of a repeating event. */
export type PhoneEventRef = Pick<PhoneEvent, 'id' | 'calendarId' | 'originalStart'> & {
  /** The time of the event, as last read from the phone. */
  when: EventWhen
}

export type PhoneGuest = {
  name: string
  /** Whether the guest is the owner of the phone. */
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
