import type { FendleId, NoteId, ThingId } from '../ids/recordId'
import type { EventTimes } from './eventTimes'

/** An event as the calendar shows it. One that repeats is there once for each of its dates. */
export type CalendarEvent = EventTimes & {
  /** Of the date, where the event repeats. It stays when the series moves. */
  id: ThingId
  name: string
  startsAt: string
  /** The one that it was filed on first, or its series. */
  fendle: { id: FendleId; name: string } | null
  /** As stored: `eventColours` makes of it what is drawn. */
  colour: string | null
  from: CalendarSource | null
  placeId: ThingId | null
  placeName: string | null
  /** Its own notes first, then those of its series. */
  noteIds: readonly NoteId[]
  repeat: RepeatedDate | null
}

/** Which date of a series. */
type RepeatedDate = {
  seriesId: ThingId
  /** The start that the date has in the repeat. It changes when the series moves. */
  occurrenceStart: string
  /** It has a row of its own, because it differs from the others or has notes. */
  hasRow: boolean
}

/** The phone's calendar in which an event stands too. */
export type CalendarSource = {
  calendarId: string
  calendarName: string
  /** Nobody can change it there, so nobody can here. */
  readOnly: boolean
  /** Nothing reaches the phone's calendar any more. */
  detached: boolean
  calendarGone: boolean
  /** Where the event was made: on the phone, or here. */
  origin: 'provider' | 'fendles'
  /** The repeating event that it is a date of, in the library or on the phone. */
  seriesId: string | null
}
