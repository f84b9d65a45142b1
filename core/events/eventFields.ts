import type { ThingId } from '../ids/recordId'
import type { StoredRow } from '../schema/rowTypes'
import type { things } from '../schema/things'
import type { EventTimes } from './eventTimes'

export type EventFields = EventTimes & {
  id: ThingId
  name: string
  venueEntityId: ThingId | null
  repeatRule: string | null
  repeatUntil: string | null
  occurrenceOf: ThingId | null
  occurrenceStart: string | null
  /** The fields for which an occurrence has its own value instead of that of its series. */
  overridden: string[]
  /** Hides an occurrence of a repeating event everywhere, not only in fendles. */
  hiddenInFendles: boolean
}

/** Fields that each occurrence of a repeating event inherits unless it has its own value. */
export const FOLLOWED_FIELDS = [
  'name',
  'startsAt',
  'endsAt',
  'allDay',
  'timezone',
  'venueEntityId',
] as const

export function eventFieldsOf(row: StoredRow<typeof things>): EventFields {
  return {
    id: row.id,
    name: row.name,
    startsAt: row.starts_at,
    endsAt: row.ends_at,
    allDay: row.all_day === 1,
    timezone: row.timezone,
    venueEntityId: row.venue_entity_id,
    repeatRule: row.repeat_rule,
    repeatUntil: row.repeat_until,
    occurrenceOf: row.occurrence_of,
    occurrenceStart: row.occurrence_start,
    overridden: JSON.parse(row.overridden) as string[],
    hiddenInFendles: row.hidden_in_fendles === 1,
  }
}
