import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { WriteContext } from '../runWrite'
import { findLiveThing } from './liveThing'

/**
 * Marks a thing that was found in a note as the person's own, if nothing else keeps it in the
 * library. Call this after clearing a thing's state, such as "read", or taking it off a fendle.
 */
export async function markThingAsOwn(ctx: WriteContext, thingId: ThingId): Promise<void> {
  const thing = await findLiveThing(ctx.tx, thingId)
  const isKept = await ctx.tx.get(
    Sql`SELECT 1 FROM entities WHERE id = ? AND ${keptThingSql(Sql`entities`)}`,
    [thingId],
  )
  if (!thing || thing.kind === 'task' || isKept) return
  const { name } = thing
  await ctx.update(things, thingId, { name_status: 'corrected', updated_at: ctx.now })
  // Setting a name makes the thing the person's own. With `replacesName`, the server keeps a newer name from another
  // device.
  const payload = { name, replacesName: name }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}
