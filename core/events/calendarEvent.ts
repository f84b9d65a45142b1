import type { FendleId, NoteId, ThingId } from '../ids/recordId'
import type { EventTimes } from './eventTimes'

/** An event as shown in the calendar. A repeating event appears once for each of its dates. */
export type CalendarEvent = EventTimes & {
  /** For a repeating event, the id of this date. It stays the same when the series moves. */
  id: ThingId
  name: string
  startsAt: string
  /** The first fendle the event was filed on. Dates without a fendle use the one of their series. */
  fendle: { id: FendleId; name: string } | null
  /** From the phone's calendar or the fendle. `eventColours` turns it into the colours to draw. */
  colour: string | null
  from: CalendarSource | null
  placeId: ThingId | null
  placeName: string | null
  /** The notes of this date first, then those of its series. */
  noteIds: readonly NoteId[]
  repeat: RepeatedDate | null
}

type RepeatedDate = {
  seriesId: ThingId
  /** The date's start according to the repeat rule. It changes when the series moves. */
  occurrenceStart: string
  /** Whether the date has its own row in the database. */
  hasRow: boolean
}

/** The phone's calendar that the event is or was in. */
export type CalendarSource = {
  calendarId: string
  calendarName: string
  /** The phone's calendar is read-only, so the event can't be edited here either. */
  readOnly: boolean
  /** The event is no longer synced with the phone's calendar. */
  detached: boolean
  calendarGone: boolean
  /** Where the event was created: in the phone's calendar ('provider') or in Fendles. */
  origin: 'provider' | 'fendles'
  /** The id of the event's series in the library. If it isn't there, the id that the phone uses. */
  seriesId: string | null
}
