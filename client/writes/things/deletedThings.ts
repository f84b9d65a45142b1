import type { ThingId } from '@fendles/core/ids/recordId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'

/** The thing itself comes last: the time of its delete tells what went with it. */
const ROWS_OF_A_THING = [
  ['item_entities', Sql`entity_id`],
  ['entity_categories', Sql`entity_id`],
  ['entities', Sql`id`],
] as const

/**
 * The thing, and the dates of a series that have rows of their own: without it they would stay as
 * single events.
 */
const THING_WITH_DATES_SQL = Sql`SELECT ?2 UNION ALL
  SELECT id FROM entities WHERE kind = 'event' AND occurrence_of = ?2`

/** Deletes a thing with its links and filings, as the server does when it hears of it. */
export async function deleteThing(ctx: WriteContext, thingId: ThingId) {
  for (const [table, key] of ROWS_OF_A_THING) {
    await ctx.tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = ?1, updated_at = ?1
      WHERE ${key} IN (${THING_WITH_DATES_SQL} AND deleted_at IS NULL) AND deleted_at IS NULL`,
      [ctx.now, thingId],
    )
  }
  return ctx.queue({ entity: 'entity', entityId: thingId, op: 'delete', payload: {} })
}

/** Brings a thing back here with all that went with it. The server has to hear of it too. */
export async function bringThingBack({ tx, now }: WriteContext, thingId: ThingId): Promise<void> {
  for (const [table, key] of ROWS_OF_A_THING) {
    await tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = NULL, updated_at = ?1
      WHERE ${key} IN (${THING_WITH_DATES_SQL})
        AND deleted_at = (SELECT deleted_at FROM entities WHERE id = ?2)`,
      [now, thingId],
    )
  }
}

export function queueThingRestore(ctx: WriteContext, thingId: ThingId) {
  return ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload: {} })
}
