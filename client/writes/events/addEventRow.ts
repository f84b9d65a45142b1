import type { ThingId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import type { ThingPatch } from '@fendles/core/wire/payloads/thingPayloads'
import type { WriteContext } from '../runWrite'

/** Makes the row of an event here and on the server, or brings a deleted one back so. */
export async function addEventRow(
  ctx: WriteContext,
  { id, ...fields }: ThingPatch & { id: ThingId; name: string },
): Promise<void> {
  await ctx.upsert(things, {
    ...columnsOf(things, fields),
    id,
    name: fields.name,
    kind: 'event',
    normalized_name: uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    created_at: ctx.now,
    updated_at: ctx.now,
    deleted_at: null,
  })
  const payload = { ...fields, kind: 'event' } as const
  await ctx.queue({ entity: 'entity', entityId: id, op: 'upsert', payload })
}
