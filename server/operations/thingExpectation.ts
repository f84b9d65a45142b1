import {
  type ThingExpectation,
  thingFieldsMatch,
} from '@fendles/core/wire/payloads/thingExpectation'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { type OpOf, Refusal } from './outcome'
import type { Thing } from './thingOf'

type ThingFacts = { [Field in keyof ThingExpectation]-?: unknown }
type ThingPatch = Extract<OpOf<'entity'>, { op: 'upsert' }>['payload']

/**
 * Refuses a change that was made over an older state of the thing, unless the thing already is as
 * the change wants it: two devices may tick the same task.
 */
export function expectThing(thing: Thing, expected: ThingExpectation, change?: ThingPatch): void {
  const facts = factsOf(thing)
  if (thingFieldsMatch(facts, expected) || (change && isDone(facts, change))) return
  const message = `“${thing.name}” was changed on another device. Open it again before changing it.`
  throw new Refusal(THING_CHANGED_CODE, message)
}

function isDone(facts: ThingFacts, { expectedFields: _, stateAt, ...wanted }: ThingPatch): boolean {
  return thingFieldsMatch(facts, wanted)
}

function factsOf(thing: Thing): ThingFacts {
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
