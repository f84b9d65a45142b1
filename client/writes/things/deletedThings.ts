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

/**
 * The things in the JSON list `?2`. Includes the stored occurrences of a series, which would otherwise remain as single
 * events.
 */
const THINGS_WITH_OCCURRENCES_SQL = Sql`SELECT value FROM json_each(?2) UNION ALL
  SELECT id FROM entities WHERE kind = 'event' AND occurrence_of IN (SELECT value FROM json_each(?2))`

/** Deletes things with their links and filings, exactly as the server will. */
export async function deleteThings(ctx: WriteContext, thingIds: readonly ThingId[]) {
  const clientUpdatedAt = await timeOfDelete(ctx, thingIds)
  for (const [table, key] of ROWS_OF_A_THING) {
    await ctx.tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = ?1, updated_at = ?1
      WHERE ${key} IN (${THINGS_WITH_OCCURRENCES_SQL} AND deleted_at IS NULL) AND deleted_at IS NULL`,
      [ctx.now, JSON.stringify(thingIds)],
    )
  }
  return ctx.queueMany(
    thingIds.map((entityId) => ({ entity: 'entity', entityId, op: 'delete', payload: {} })),
    { clientUpdatedAt },
  )
}

/**
 * A time later than all changes on this device to the things, their subtasks or occurrences, their filings and their
 * recipe records. If the device's clock is slow, the server would otherwise consider those changes newer and keep the
 * things. If the clock was set back, rows can have earlier times than their unsent changes, so these count too.
 */
export async function timeOfDelete(
  { tx, now }: WriteContext,
  thingIds: readonly ThingId[],
): Promise<string> {
  const latest = await tx.get<{ time: string | null }>(
    // No index finds deleted subtasks and occurrences, so this searches only rows that are later than now.
    Sql`WITH deleted AS MATERIALIZED (SELECT value FROM json_each(?1))
    SELECT max(updated_at) AS time FROM (
      SELECT updated_at FROM entities WHERE id IN deleted
      UNION ALL SELECT updated_at FROM entities
        WHERE kind IN ('task', 'event') AND updated_at >= ?2
          AND (parent_entity_id IN deleted OR occurrence_of IN deleted)
      UNION ALL SELECT updated_at FROM entity_categories WHERE entity_id IN deleted
      UNION ALL SELECT updated_at FROM recipe_records WHERE recipe_id IN deleted
      UNION ALL SELECT client_updated_at FROM ${QUEUED_OPS_SQL} WHERE client_updated_at > ?2)`,
    [JSON.stringify(thingIds), now],
  )
  return laterRowTime(now, latest?.time)
}

/** Restores a thing on this device with everything that was deleted with it. The caller also has to tell the server. */
export async function restoreThingRows({ tx, now }: WriteContext, thingId: ThingId): Promise<void> {
  for (const [table, key] of ROWS_OF_A_THING) {
    await tx.execute(
      Sql`UPDATE ${quoteIdent(table)} SET deleted_at = NULL, updated_at = ?1
      WHERE ${key} IN (${THINGS_WITH_OCCURRENCES_SQL})
        AND deleted_at = (SELECT deleted_at FROM entities WHERE id = ?3)`,
      [now, JSON.stringify([thingId]), thingId],
    )
  }
}

export function queueThingRestore(ctx: WriteContext, thingId: ThingId) {
  return ctx.queue({ entity: 'entity', entityId: thingId, op: 'upsert', payload: {} })
}
