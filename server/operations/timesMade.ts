import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { OperationContext } from './outcome'
import type { Thing } from './thingOf'

/**
 * A device says how often a recipe was made, as far as it knows. Where another one counted meanwhile,
 * both count: what this device added or took away is made over the number here.
 */
export function settleTimesMade(thing: Thing, payload: ThingPatch): ThingPatch {
  const { state, stateAt = null, attributes, expectedFields } = payload
  const seen = expectedFields?.attributes
  if (thing.kind !== 'recipe' || state === undefined || !attributes || !seen) return payload
  const stored = recordOf(JSON.parse(thing.attributes))
  const before = recipeMadeCount({ state: expectedFields.state ?? null, attributes: seen })
  const added = recipeMadeCount({ state, attributes }) - before
  const count = recipeMadeCount({ state: thing.state, attributes: stored }) + added

  const isAsSeen = expectedFields.stateAt === thing.state_at
  const last = isAsSeen ? stateAt : ([stateAt ?? '', thing.state_at ?? ''].sort().at(-1) ?? null)
  return {
    ...payload,
    ...(count > 0 ? { state: 'made', stateAt: last || null } : { state: null, stateAt: null }),
    attributes: { ...attributes, madeCount: count > 0 ? count : undefined },
    expectedFields: { attributes: { ...seen, madeCount: stored.madeCount } },
  }
}

/** Two devices may finish one cook. The second time isn't recorded, so it doesn't count either. */
export function countsNothing({ answerTo }: OperationContext, { countsOpId }: ThingPatch): boolean {
  return countsOpId !== undefined && answerTo(countsOpId)?.result !== 'applied'
}
