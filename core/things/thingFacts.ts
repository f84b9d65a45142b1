import type { StoredRow } from '../schema/rowTypes'
import type { things } from '../schema/things'
import type { ThingExpectation } from '../wire/payloads/thingExpectation'

export type ThingFacts = { [Field in keyof ThingExpectation]-?: unknown }

/** A thing's current values, to be compared with the `expectedFields` of a change. */
export function thingFactsOf(thing: StoredRow<typeof things>): ThingFacts {
  return {
    name: thing.name,
    googlePlaceId: thing.google_place_id,
    formattedAddress: thing.formatted_address,
    lat: thing.lat,
    lng: thing.lng,
    state: thing.state,
    stateAt: thing.state_at,
    stateChangeId: thing.state_change_id,
    dueOn: thing.due_on,
    dueTime: thing.due_time,
    dueZone: thing.due_zone,
    attributes: JSON.parse(thing.attributes),
    attributeMeta: JSON.parse(thing.attribute_meta),
    startsAt: thing.starts_at,
    endsAt: thing.ends_at,
    allDay: thing.all_day === 1,
    timezone: thing.timezone,
    venueEntityId: thing.venue_entity_id,
    recurrence: thing.recurrence,
    remind: thing.remind,
  }
}
