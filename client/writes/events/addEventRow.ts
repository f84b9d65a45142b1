import type { ThingId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import type { NewOperation } from '@fendles/core/wire/operations'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { WriteContext } from '../runWrite'

type NewEvent = ThingPatch & { id: ThingId; name: string }

/** Also restores a deleted event with the same id. */
export async function addEventRow(ctx: WriteContext, event: NewEvent): Promise<void> {
  await ctx.upsert(things, eventRow(event, ctx.now))
  await ctx.queue(newEventOp(event))
}

export function eventRow({ id, ...fields }: NewEvent, now: string): NewRow<typeof things> {
  return {
    ...columnsOf(things, fields),
    id,
    name: fields.name,
    kind: 'event',
    normalized_name: uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    created_at: now,
    updated_at: now,
    deleted_at: null,
  }
}

export function newEventOp({ id, ...fields }: NewEvent): NewOperation {
  return { entity: 'entity', entityId: id, op: 'upsert', payload: { ...fields, kind: 'event' } }
}
