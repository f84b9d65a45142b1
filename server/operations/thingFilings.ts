/*
 * Puts a thing on a fendle and takes it off again. Both functions derive the row's id from the
 * pair with `pairId`, so a removal marks the same row that the filing saved.
 */
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { WritableValues } from '@fendles/core/schema/writableFields'
import type { ChangeContext } from './outcome'

type Filing = {
  thingId: ThingId
  fendleId: FendleId
  by: 'user' | 'llm'
  sentValues?: Partial<WritableValues<typeof thingFilings>>
}

export function fileThing(
  { rows, now, madeAt }: ChangeContext,
  { thingId, fendleId, by, sentValues = {} }: Filing,
): void {
  // The fixed columns come after the sent values, so a payload can't override the ids, the author
  // or the cleared deletion time.
  rows.save(thingFilings, {
    ...columnsOf(thingFilings, sentValues),
    id: pairId(thingId, fendleId),
    entity_id: thingId,
    category_id: fendleId,
    assigned_by: by,
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
}

export function removeThingFromFendle(
  { rows, now, madeAt }: ChangeContext,
  thingId: ThingId,
  fendleId: FendleId,
): void {
  rows.update(thingFilings, pairId(thingId, fendleId), { deleted_at: madeAt, updated_at: now })
}
