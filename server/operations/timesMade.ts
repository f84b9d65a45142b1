import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { OperationContext } from './outcome'
import type { Thing } from './thingOf'

/**
 * Merges how often a recipe was made. The device sends its old and new totals, and the difference is added to the
 * current total.
 */
export function mergeTimesMade(thing: Thing, payload: ThingPatch): ThingPatch {
  const { state, stateAt = null, attributes, expectedFields } = payload
  const expectedAttributes = expectedFields?.attributes
  if (thing.kind !== 'recipe' || state === undefined || !attributes || !expectedAttributes)
    return payload
  const stored = recordOf(JSON.parse(thing.attributes))
  const before = recipeMadeCount({
    state: expectedFields.state ?? null,
    attributes: expectedAttributes,
  })
  const added = recipeMadeCount({ state, attributes }) - before
  const count = recipeMadeCount({ state: thing.state, attributes: stored }) + added

  const isAsExpected = expectedFields.stateAt === thing.state_at
  const last = isAsExpected
    ? stateAt
    : ([stateAt ?? '', thing.state_at ?? ''].sort().at(-1) ?? null)
  return {
    ...payload,
    ...(count > 0 ? { state: 'made', stateAt: last || null } : { state: null, stateAt: null }),
    attributes: { ...attributes, madeCount: count > 0 ? count : undefined },
    expectedFields: { attributes: { ...expectedAttributes, madeCount: stored.madeCount } },
  }
}

/**
 * Whether to ignore a new count because `countsOpId`, the operation it belongs to, wasn't applied.
 * For example, if two devices delete the same record of when the recipe was made, the count must
 * only go down once.
 */
export function isAlreadyCounted(
  { answerTo }: OperationContext,
  { countsOpId }: ThingPatch,
): boolean {
  return countsOpId !== undefined && answerTo(countsOpId)?.result !== 'applied'
}
