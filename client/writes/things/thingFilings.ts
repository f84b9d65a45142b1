import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { markThingAsOwn } from './markThingAsOwn'
import { ThingRuleError } from './thingRuleError'

type ThingOnFendle = { thingId: ThingId; fendleId: FendleId }

export async function setThingFendle(
  ctx: WriteContext,
  { isOn, ...filing }: ThingOnFendle & { isOn: boolean },
): Promise<void> {
  const live = await ctx.tx.get(
    Sql`SELECT 1 FROM entities e, categories c
    WHERE e.id = ? AND c.id = ? AND e.deleted_at IS NULL AND c.deleted_at IS NULL`,
    [filing.thingId, filing.fendleId],
  )
  if (!live) throw new ThingRuleError('This note or fendle is no longer available.')
  await (isOn ? fileThing(ctx, filing) : removeThingFromFendle(ctx, filing))
}

export type ThingFendleChange = {
  thingId: ThingId
  added: readonly FendleId[]
  removed: readonly FendleId[]
}

/** Returns only what really changed. */
export async function changeThingFendles(
  ctx: WriteContext,
  { thingId, ...requested }: ThingFendleChange,
): Promise<ThingFendleChange> {
  const filings = await ctx.tx.getAll<{ fendleId: FendleId }>(
    Sql`SELECT category_id AS fendleId FROM ${quoteIdent(thingFilings.name)}
    WHERE entity_id = ? AND deleted_at IS NULL`,
    [thingId],
  )
  const isOn = (id: FendleId) => filings.some(({ fendleId }) => fendleId === id)
  const added = requested.added.filter((id) => !isOn(id))
  const removed = requested.removed.filter(isOn)
  for (const fendleId of added) await setThingFendle(ctx, { thingId, fendleId, isOn: true })
  for (const fendleId of removed) await setThingFendle(ctx, { thingId, fendleId, isOn: false })
  if (removed.length > 0) await markThingAsOwn(ctx, thingId)
  return { thingId, added, removed }
}

/** With `onlyHere`, the thing leaves all its other fendles. */
export async function fileThing(
  ctx: WriteContext,
  { thingId, fendleId, onlyHere }: ThingOnFendle & { onlyHere?: true },
): Promise<void> {
  if (onlyHere) {
    await ctx.tx.execute(
      Sql`UPDATE ${quoteIdent(thingFilings.name)} SET deleted_at = ?1, updated_at = ?1
      WHERE entity_id = ?2 AND category_id != ?3 AND deleted_at IS NULL`,
      [ctx.now, thingId, fendleId],
    )
  }
  await ctx.upsert(thingFilings, {
    id: pairId(thingId, fendleId),
    entity_id: thingId,
    category_id: fendleId,
    assigned_by: 'user',
    created_at: ctx.now,
    updated_at: ctx.now,
    deleted_at: null,
  })
  const payload = { categoryId: fendleId, assignedBy: 'user', onlyHere } as const
  await ctx.queue({ entity: 'entity_category', entityId: thingId, op: 'upsert', payload })
}

export async function removeThingFromFendle(
  ctx: WriteContext,
  { thingId, fendleId }: ThingOnFendle,
): Promise<void> {
  const times = { deleted_at: ctx.now, updated_at: ctx.now }
  await ctx.update(thingFilings, pairId(thingId, fendleId), times)
  const payload = { categoryId: fendleId }
  await ctx.queue({ entity: 'entity_category', entityId: thingId, op: 'delete', payload })
}
