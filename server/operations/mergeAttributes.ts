import { mergeDetails } from '@fendles/core/things/mergeDetails'
import { thingFactsOf } from '@fendles/core/things/thingFacts'
import { canonicalJson, isSameValue } from '@fendles/core/values/isSameValue'
import { listOf } from '@fendles/core/values/listOf'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import { refuseLongValue } from './refuseLongChange'
import type { Thing } from './thingOf'

/**
 * Devices send all attributes of a thing, but only those that the person changed may replace stored ones. If the
 * changes can't be merged, the payload is returned unchanged. The check of `expectedFields`, the values that the device
 * knew, then refuses it.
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
  const edit = { seen: expectedFields.attributes, stored: stored.attributes, wanted: attributes }
  const { seen, wanted } = thing.kind === 'recipe' ? mergeRecipeLines(edit) : edit
  const merged = mergeDetails({
    seen: { attributes: seen, attributeMeta: seenMeta },
    stored,
    wanted: { attributes: wanted, attributeMeta: payload.attributeMeta ?? seenMeta },
  })
  if (merged === null) return payload
  refuseLongValue(merged)
  const settled = { ...payload, ...merged, expectedFields: { ...expectedFields, ...stored } }
  // Saving progress in a book can also set its state to "reading". A state set on another device is kept.
  const hasOtherState = payload.state === 'reading' && expectedFields.state !== thing.state
  return hasOtherState ? withoutState(settled) : settled
}

type Edit = Record<'seen' | 'stored' | 'wanted', Record<string, unknown>>

/** If two devices have typed ingredients or steps into the same recipe, keeps the lines of both. */
function mergeRecipeLines({ seen, stored, wanted }: Edit): Pick<Edit, 'seen' | 'wanted'> {
  const merged = { seen: { ...seen }, wanted: { ...wanted } }
  for (const name of ['ingredients', 'steps']) {
    const [before, theirs, mine] = [listOf(seen[name]), listOf(stored[name]), listOf(wanted[name])]
    const isChangedTwice = [theirs, mine].every((list) => !isSameValue(list, before))
    if (!isChangedTwice || isSameValue(theirs, mine)) continue
    const [isOld, isTheirs, isMine] = [isIn(before), isIn(theirs), isIn(mine)]
    merged.seen[name] = stored[name]
    merged.wanted[name] = [
      ...mine.filter((line) => isTheirs(line) || !isOld(line)),
      ...theirs.filter((line) => !isMine(line) && !isOld(line)),
    ]
  }
  return merged
}

function isIn(lines: readonly unknown[]): (line: unknown) => boolean {
  const known = new Set(lines.map((line) => canonicalJson(line)))
  return (line) => known.has(canonicalJson(line))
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
