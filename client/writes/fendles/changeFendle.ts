import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { FendleId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { NewOperation } from '@fendles/core/wire/operations'
import type { WriteContext } from '../runWrite'

type FendlePatch = Extract<NewOperation, { entity: 'category'; op: 'upsert' }>['payload']

/** Callers must check the rules first, for example that the name is free. */
export async function changeFendle(
  ctx: WriteContext,
  fendleId: FendleId,
  change: FendlePatch,
): Promise<void> {
  const stored = await ctx.tx.get<{ time: string | null }>(
    Sql`SELECT client_updated_at AS time FROM categories WHERE id = ?`,
    [fendleId],
  )
  const time = laterRowTime(ctx.now, stored?.time)
  await ctx.update(fendles, fendleId, {
    ...columnsOf(fendles, change),
    client_updated_at: time,
    updated_at: time,
  })
  const op = { entity: 'category', entityId: fendleId, op: 'upsert', payload: change } as const
  await ctx.queue(op, { clientUpdatedAt: time })
}
