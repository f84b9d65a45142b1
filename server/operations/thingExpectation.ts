import {
  type ThingExpectation,
  thingFieldsMatch,
} from '@fendles/core/wire/payloads/thingExpectation'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { Refusal } from './outcome'
import type { Thing } from './thingOf'

/** Refuses a change that was made over an older state of the thing. */
export function expectThing(thing: Thing, expected: ThingExpectation): void {
  if (thingFieldsMatch(factsOf(thing), expected)) return
  const message = `“${thing.name}” was changed on another device. Open it again before changing it.`
  throw new Refusal(THING_CHANGED_CODE, message)
}

function factsOf(thing: Thing): { [Field in keyof ThingExpectation]-?: unknown } {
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
