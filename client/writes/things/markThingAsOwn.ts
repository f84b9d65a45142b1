import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { WriteContext } from '../runWrite'
import { findLiveThing } from './liveThing'

/**
 * Marks a thing as the person's own if nothing else keeps it in the library. Call this after clearing its state or
 * taking it off a fendle, because a thing that was found in a note could otherwise disappear.
 */
export async function markThingAsOwn(ctx: WriteContext, thingId: ThingId): Promise<void> {
  const thing = await findLiveThing(ctx.tx, thingId)
  const isKept = await ctx.tx.get(
    Sql`SELECT 1 FROM entities WHERE id = ? AND ${keptThingSql(Sql`entities`, 'sqlite')}`,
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
