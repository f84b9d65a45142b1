import { mergeDetails } from '@fendles/core/things/mergeDetails'
import { thingFactsOf } from '@fendles/core/things/thingFacts'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { Thing } from './thingOf'

/**
 * A device sends all details of a thing, and those that it knew. What the person touched counts, and
 * the others stay as they have become since. Where they touched the same one on two devices, the
 * change that comes second keeps what it expects, and is refused by that.
 */
export function settleDetails(thing: Thing, payload: ThingPatch): ThingPatch {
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
  const settled = { ...payload, ...merged, expectedFields: { ...expectedFields, ...stored } }
  // Reading on begins a book, unless another device has begun it or knows more of it.
  const hasState = payload.state === 'reading' && expectedFields.state !== thing.state
  return hasState ? withoutState(settled) : settled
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
