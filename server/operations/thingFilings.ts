import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { ChangeContext } from './outcome'

export function fileThing(
  { rows, now, madeAt }: ChangeContext,
  { thingId, fendleId, by }: { thingId: ThingId; fendleId: FendleId; by: 'user' | 'llm' },
): void {
  rows.save(thingFilings, {
    id: pairId(thingId, fendleId),
    entity_id: thingId,
    category_id: fendleId,
    assigned_by: by,
    created_at: madeAt,
    updated_at: now,
    deleted_at: null,
  })
}

export function takeThingOff(
  { rows, now, madeAt }: ChangeContext,
  thingId: ThingId,
  fendleId: FendleId,
): void {
  rows.update(thingFilings, pairId(thingId, fendleId), { deleted_at: madeAt, updated_at: now })
}
