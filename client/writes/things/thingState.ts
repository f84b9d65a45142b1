import { timeBound } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { AttributeMark } from '@fendles/core/things/attributeMeta'
import { bookProgressAttributes } from '@fendles/core/things/attributesForWrite'
import { isLegalThingState } from '@fendles/core/things/thingStates'
import { ChangedSinceError } from '../notes/notePageRuleError'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { markThingAsOwn } from './markThingAsOwn'
import { ThingRuleError } from './thingRuleError'

type NewThingState = {
  thingId: ThingId
  /** Such as "read" or "visited"; null for none. */
  state: string | null
  stateAt: string | null
}

export type StateBefore = NewThingState & Pick<LiveThing, 'kind'>

export async function setThingState(
  ctx: WriteContext,
  { thingId, state, stateAt: since }: NewThingState,
): Promise<StateBefore> {
  const thing = await liveThing(ctx.tx, thingId)
  refuseWrongState(thing, state)
  const stateAt = state === null ? null : since
  const stored = stateAt && timeBound(stateAt)
  await ctx.update(things, thingId, { state, state_at: stored, updated_at: ctx.now })
  const payload = { state, stateAt }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
  if (state === null) await markThingAsOwn(ctx, thingId)
  return { thingId, kind: thing.kind, state: thing.state, stateAt: thing.state_at }
}

/** Restores a removed state such as “read”, unless the thing has been given a new one since. */
export async function markThingAgain(ctx: WriteContext, before: StateBefore): Promise<void> {
  const { state } = await liveThing(ctx.tx, before.thingId)
  if (state !== null) throw new ChangedSinceError()
  await setThingState(ctx, before)
}

/** Also sets a book without a state to "reading". */
export async function recordBookProgress(
  ctx: WriteContext,
  { thingId, page }: { thingId: ThingId; page: number },
): Promise<void> {
  const book = await liveThing(ctx.tx, thingId)
  refuseWrongState(book, book.state ?? 'reading')
  const attributes = bookProgressAttributes(book.attributes, page)
  const begun = book.state === null && { state: 'reading', stateAt: ctx.now }
  // If two devices record progress, the one with the later `fetchedAt` wins.
  const mark: AttributeMark = { source: 'user', fetchedAt: new Date(ctx.now).toISOString() }
  const attributeMeta = { ...book.attribute_meta, progress: mark }
  await ctx.update(things, thingId, {
    attributes,
    attribute_meta: attributeMeta,
    ...(begun && { state: begun.state, state_at: begun.stateAt }),
    updated_at: ctx.now,
  })
  const expectedFields = {
    attributes: book.attributes,
    attributeMeta: book.attribute_meta,
    ...(begun && { state: null }),
  }
  const payload = { attributes, attributeMeta, ...begun, expectedFields }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}

/**
 * The thing's values before a change. The server needs them to merge the change with changes from
 * other devices.
 */
export function stateSeen({ attributes, state, state_at }: LiveThing) {
  return { attributes, state, stateAt: state_at }
}

function refuseWrongState({ kind }: LiveThing, state: string | null): void {
  if (isLegalThingState(kind, state)) return
  throw new ThingRuleError('That status does not apply here.')
}
