import { mergeDetails } from '@fendles/core/things/mergeDetails'
import { thingFactsOf } from '@fendles/core/things/thingFacts'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import { refuseLongValue } from './refuseLongChange'
import type { Thing } from './thingOf'

/**
 * Devices send all attributes of a thing, but only those that the person changed may replace stored ones. If the
 * changes can't be merged, the payload is returned unchanged. The check of `expectedFields` then refuses it.
 */
export function mergeAttributes(thing: Thing, payload: ThingPatch): ThingPatch {
  const { attributes, expectedFields } = payload
  if (!attributes || !expectedFields?.attributes) return payload
  const facts = thingFactsOf(thing)
  const stored = {
    attributes: recordOf(facts.attributes),
    attributeMeta: recordOf(facts.attributeMeta),
  }
  const seenMeta = expectedFields.attributeMeta ?? {}
  const merged = mergeDetails({
    seen: { attributes: expectedFields.attributes, attributeMeta: seenMeta },
    stored,
    wanted: { attributes, attributeMeta: payload.attributeMeta ?? seenMeta },
  })
  if (merged === null) return payload
  refuseLongValue(merged)
  const settled = { ...payload, ...merged, expectedFields: { ...expectedFields, ...stored } }
  // Saving progress in a book can also set its state to "reading". A state set on another device is kept.
  const hasOtherState = payload.state === 'reading' && expectedFields.state !== thing.state
  return hasOtherState ? withoutState(settled) : settled
}

function withoutState({
  state: _,
  stateAt: __,
  expectedFields,
  ...change
}: ThingPatch): ThingPatch {
  const { state: ___, ...expected } = expectedFields ?? {}
  return { ...change, expectedFields: expected }
}
