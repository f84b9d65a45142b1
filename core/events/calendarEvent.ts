import type { FendleId, NoteId, ThingId } from '../ids/recordId'
import type { EventTimes } from './eventTimes'

/** An event as shown in the calendar. A repeating event appears once for each occurrence. */
export type CalendarEvent = EventTimes & {
  /** For a repeating event, the id of this occurrence. It stays the same when the series moves. */
  id: ThingId
  name: string
  startsAt: string
  /** The fendle the event was first filed on. Without one, an occurrence has its series' fendle. */
  fendle: { id: FendleId; name: string } | null
  /** From the phone's calendar or the fendle. `eventColours` turns it into the colours to draw. */
  colour: string | null
  from: CalendarSource | null
  placeId: ThingId | null
  placeName: string | null
  /** The notes of this occurrence first, then those of its series. */
  noteIds: readonly NoteId[]
  repeat: OccurrenceInSeries | null
}

type OccurrenceInSeries = {
  seriesId: ThingId
  /** The occurrence's start according to the repeat rule. It changes when the series moves. */
  occurrenceStart: string
  /** Whether the occurrence has its own row in the database. */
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
  /** The series' id in the library, or on the phone if the library doesn't have the series. */
  seriesId: string | null
}
