import { derivedId } from '@fendles/core/ids/derivedId'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import { TOWN_ID } from '@fendles/core/wire/placeSearch'
import type { Whereabouts } from '../../reads/things/thingsOnNote'
import type { WriteContext } from '../runWrite'
import { liveThing } from './liveThing'
import { checkedRename } from './thingDetails'
import { fileThing } from './thingFilings'

type NewPlace = Partial<Whereabouts> & {
  id?: ThingId
  name: string
  fendles?: readonly FendleId[]
}

export async function savePlace(ctx: WriteContext, place: NewPlace): Promise<ThingId> {
  const { fendles = [], googlePlaceId = null, lat = null, lng = null } = place
  const { formattedAddress = null } = place
  const id = place.id ?? ctx.newId()
  const name = place.name.trim()
  const where = { googlePlaceId, lat, lng, formattedAddress }
  const type = googlePlaceId?.startsWith(TOWN_ID) ? { attributes: { subtype: 'town' } } : {}
  await ctx.insert(things, {
    id,
    name,
    kind: 'place',
    normalized_name: normalizeThingName(name),
    ...columnsOf(things, where),
    ...type,
    created_by: 'user',
    name_status: 'corrected',
    created_at: ctx.now,
    updated_at: ctx.now,
  })
  const payload = { name, kind: 'place', ...where, ...type } as const
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
  for (const fendleId of new Set(fendles)) await fileThing(ctx, { thingId: id, fendleId })
  return id
}

export async function saveMapPlace(
  ctx: WriteContext,
  place: Whereabouts & NewPlace,
): Promise<ThingId> {
  const saved = await ctx.tx.get<{ id: ThingId }>(
    Sql`SELECT id FROM entities e WHERE kind = 'place' AND google_place_id = ? AND deleted_at IS NULL
      AND ${keptThingSql(Sql`e`)} ORDER BY created_at, id`,
    [place.googlePlaceId],
  )
  if (saved) return saved.id
  // A derived id, so that the same place saved on two devices becomes one.
  const id = derivedId<ThingId>(`fendles:map-place:${ctx.userId}:${place.googlePlaceId}`)
  // A deleted place may still have this id.
  const isTaken = await ctx.tx.get(Sql`SELECT 1 FROM entities WHERE id = ?`, [id])
  return savePlace(ctx, isTaken || !place.googlePlaceId ? place : { ...place, id })
}

/** Corrects the name or address of a place, or both. */
export async function correctPlace(
  ctx: WriteContext,
  change: { placeId: ThingId; name?: string; formattedAddress?: string },
): Promise<void> {
  const { placeId, name: typed, formattedAddress } = change
  if (typed === undefined && formattedAddress === undefined) return
  const place = await liveThing(ctx.tx, placeId)
  const renamed = typed === undefined ? undefined : checkedRename(place, typed)
  const row = { ...renamed, formatted_address: formattedAddress, updated_at: ctx.now }
  await ctx.update(things, placeId, row)
  const payload = { name: renamed?.name, formattedAddress }
  await ctx.queue({ entity: 'entity', entityId: placeId, op: 'upsert', payload })
}

/** Sets the position and address of a place. Returns the previous ones, for undo. */
export async function locatePlace(
  ctx: WriteContext,
  { placeId, ...where }: Whereabouts & { placeId: ThingId },
): Promise<Whereabouts> {
  const { google_place_id, lat, lng, formatted_address } = await liveThing(ctx.tx, placeId)
  await ctx.update(things, placeId, { ...columnsOf(things, where), updated_at: ctx.now })
  await ctx.queue({ entity: 'entity', entityId: placeId, op: 'upsert', payload: where })
  return { googlePlaceId: google_place_id, lat, lng, formattedAddress: formatted_address }
}
