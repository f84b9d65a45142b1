import { timeBound } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import {
  type ThingExpectation,
  thingFieldsMatch,
} from '@fendles/core/wire/payloads/thingExpectation'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { checkedRename } from './thingDetails'
import { ThingRuleError } from './thingRuleError'
import { refuseWrongState } from './thingState'

/** The fields of saved things. Tasks and events change by writes of their own. */
type ThingFields = Pick<
  ThingExpectation,
  | 'name'
  | 'googlePlaceId'
  | 'formattedAddress'
  | 'lat'
  | 'lng'
  | 'state'
  | 'stateAt'
  | 'attributes'
  | 'attributeMeta'
>

/** `before` is what the person saw of the thing when they made the change. */
type ThingChange = { thingId: ThingId; before: ThingFields; after: ThingFields }

/**
 * Changes a thing, unless it is no longer as the person saw it. Gives the change that undoes this
 * one, which is refused in its turn once something else has changed.
 */
export async function changeThing(
  ctx: WriteContext,
  { thingId, before, after: wanted }: ThingChange,
): Promise<ThingChange> {
  const thing = await liveThing(ctx.tx, thingId)
  const fields = fieldsOf(thing)
  if (!thingFieldsMatch(fields, before)) {
    throw new ThingRuleError('This changed since you opened it. Open it again before changing it.')
  }
  if (wanted.state !== undefined) refuseWrongState(thing, wanted.state)
  const isRenamed = wanted.name !== undefined && wanted.name !== thing.name
  const renamed = isRenamed ? checkedRename(thing, wanted.name ?? '') : undefined
  const after = {
    ...wanted,
    ...(renamed && { name: renamed.name }),
    ...(wanted.attributes && { attributes: attributesForWrite(wanted.attributes) }),
  }
  await ctx.update(things, thingId, {
    ...renamed,
    google_place_id: after.googlePlaceId,
    formatted_address: after.formattedAddress,
    lat: after.lat,
    lng: after.lng,
    state: after.state,
    state_at: after.stateAt && timeBound(after.stateAt),
    attributes: after.attributes,
    attribute_meta: after.attributeMeta,
    updated_at: ctx.now,
  })
  const payload = { ...after, expectedFields: before }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
  const changed = Object.entries(fields).filter(([field]) => Object.hasOwn(after, field))
  return { thingId, before: after, after: Object.fromEntries(changed) }
}

function fieldsOf(thing: LiveThing): ThingFields {
  return {
    name: thing.name,
    googlePlaceId: thing.google_place_id,
    formattedAddress: thing.formatted_address,
    lat: thing.lat,
    lng: thing.lng,
    state: thing.state,
    stateAt: thing.state_at,
    attributes: thing.attributes,
    attributeMeta: thing.attribute_meta,
  }
}
