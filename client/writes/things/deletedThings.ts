import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { QUEUED_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'

/** `entities` must be last, because its `deleted_at` is needed to find the other rows. */
const ROWS_OF_A_THING = [
  ['item_entities', Sql`entity_id`],
  ['entity_categories', Sql`entity_id`],
  ['entities', Sql`id`],
] as const

/** Includes the stored occurrences of a series, which would otherwise remain as single events. */
const THING_WITH_OCCURRENCES_SQL = Sql`SELECT ?2 UNION ALL
  SELECT id FROM entities WHERE kind = 'event' AND occurrence_of = ?2`

/** Deletes a thing with its links and filings, exactly as the server will. */
export async function deleteThing(ctx: WriteContext, thingId: ThingId) {
  const clientUpdatedAt = await timeOfDelete(ctx, thingId)
  for (const [table, key] of ROWS_OF_A_THING) {
    await ctx.tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = ?1, updated_at = ?1
      WHERE ${key} IN (${THING_WITH_OCCURRENCES_SQL} AND deleted_at IS NULL) AND deleted_at IS NULL`,
      [ctx.now, thingId],
    )
  }
  const op = { entity: 'entity', entityId: thingId, op: 'delete', payload: {} } as const
  return ctx.queue(op, { clientUpdatedAt })
}

/**
 * A time later than all changes on this device to the thing, its subtasks or occurrences, its filings and its recipe
 * records. If the device's clock is slow, the server would otherwise consider those changes newer and keep the thing. If
 * the clock was set back, rows can have earlier times than their unsent changes, so these count too.
 */
export async function timeOfDelete({ tx, now }: WriteContext, thingId: ThingId): Promise<string> {
  const latest = await tx.get<{ time: string | null }>(
    Sql`SELECT max(updated_at) AS time FROM (
      SELECT updated_at FROM entities WHERE ?1 IN (id, parent_entity_id, occurrence_of)
      UNION ALL SELECT updated_at FROM entity_categories WHERE entity_id = ?1
      UNION ALL SELECT updated_at FROM recipe_records WHERE recipe_id = ?1
      UNION ALL SELECT client_updated_at FROM ${QUEUED_OPS_SQL} WHERE client_updated_at > ?2)`,
    [thingId, now],
  )
  return laterRowTime(now, latest?.time)
}

/** Restores a thing on this device with everything that was deleted with it. The caller also has to tell the server. */
export async function restoreThingRows({ tx, now }: WriteContext, thingId: ThingId): Promise<void> {
  for (const [table, key] of ROWS_OF_A_THING) {
    await tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = NULL, updated_at = ?1
      WHERE ${key} IN (${THING_WITH_OCCURRENCES_SQL})
        AND deleted_at = (SELECT deleted_at FROM entities WHERE id = ?2)`,
      [now, thingId],
    )
  }
}

export function queueThingRestore(ctx: WriteContext, thingId: ThingId) {
  return ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload: {} })
}
