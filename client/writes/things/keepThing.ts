import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { WriteContext } from '../runWrite'
import { findLiveThing } from './liveThing'

/**
 * Belongs after whatever takes back what the person did with a thing. One that was found in a note may
 * have nothing else left that holds it, and would be gone from the library with their "Not read".
 */
export async function keepThing(ctx: WriteContext, thingId: ThingId): Promise<void> {
  const thing = await findLiveThing(ctx.tx, thingId)
  const isKept = await ctx.tx.get(
    Sql`SELECT 1 FROM entities WHERE id = ? AND ${keptThingSql(Sql`entities`, 'sqlite')}`,
    [thingId],
  )
  if (!thing || thing.kind === 'task' || isKept) return
  const { name } = thing
  await ctx.update(things, thingId, { name_status: 'corrected', updated_at: ctx.now })
  // Whoever sets a name makes the thing their own. Another device's new name stays.
  const payload = { name, replacesName: name }
  await ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload })
}
