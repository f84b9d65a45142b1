import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { smart_fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { smartFendlePayloadSchema } from '@fendles/core/wire/payloads/fendlePayloads'
import type { WriteContext } from '../runWrite'
import { FendleRuleError } from './fendleRuleError'

export type SmartFendleEdit = {
  /** Without one, a new smart fendle is made. */
  id?: string
  name: string
  filters: SmartFendleFilters
}

/** Gives the smart fendle's id. */
export async function saveSmartFendle(
  ctx: WriteContext,
  { id: editedId, ...edit }: SmartFendleEdit,
): Promise<string> {
  const payload = smartFendlePayloadSchema.parse(edit)
  const id = editedId ?? ctx.newId()
  const time = editedId === undefined ? ctx.now : await timeOfChange(ctx, id)
  const row = { ...payload, client_updated_at: time, updated_at: time }
  if (editedId !== undefined) await ctx.update(smart_fendles, id, row)
  else await ctx.insert(smart_fendles, { ...row, id, user_id: ctx.userId, created_at: time })
  const op = { entity: 'smart_fendle', entityId: id, op: 'upsert', payload } as const
  await ctx.queue(op, { clientUpdatedAt: time })
  return id
}

export async function deleteSmartFendle(ctx: WriteContext, id: string): Promise<void> {
  const time = await timeOfChange(ctx, id)
  const gone = { deleted_at: time, client_updated_at: time, updated_at: time }
  await ctx.update(smart_fendles, id, gone)
  const op = { entity: 'smart_fendle', entityId: id, op: 'delete', payload: {} } as const
  await ctx.queue(op, { clientUpdatedAt: time })
}

/** Later than the last one: of two changes the server keeps the later. */
async function timeOfChange({ tx, now }: WriteContext, id: string): Promise<string> {
  const stored = await tx.get<{ time: string | null }>(
    Sql`SELECT client_updated_at AS time FROM smart_fendles WHERE id = ? AND deleted_at IS NULL`,
    [id],
  )
  if (stored) return laterRowTime(now, stored.time)
  throw new FendleRuleError('This smart fendle is no longer available.')
}
