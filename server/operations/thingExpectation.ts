import { type ThingFacts, thingFactsOf } from '@fendles/core/things/thingFacts'
import {
  type ThingExpectation,
  thingFieldsMatch,
} from '@fendles/core/wire/payloads/thingExpectation'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { Refusal } from './outcome'
import type { Thing } from './thingOf'

/**
 * Refuses a change if the thing no longer has the `expected` values. Accepts it if the thing already has the new
 * values, for example because two devices ticked the same task.
 */
export function expectThing(thing: Thing, expected: ThingExpectation, change: ThingPatch): void {
  const facts = thingFactsOf(thing)
  if (thingFieldsMatch(facts, expected) || isAlreadyMade(facts, change)) return
  const message = `“${thing.name}” was changed on another device. Open it again before changing it.`
  throw new Refusal(THING_CHANGED_CODE, message)
}

/** Ignores `stateAt`, which differs even if two devices make the same change. */
function isAlreadyMade(
  facts: ThingFacts,
  { expectedFields: _, stateAt, ...wanted }: ThingPatch,
): boolean {
  return thingFieldsMatch(facts, wanted)
}
