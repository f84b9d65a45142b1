import { laterRowTime } from '@fendles/core/dates/rowTime'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { smart_fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { smartFendlePayloadSchema } from '@fendles/core/wire/payloads/fendlePayloads'
import type { WriteContext } from '../runWrite'
import { FendleRuleError } from './fendleRuleError'

export type SmartFendleEdit = {
  id?: string
  name: string
  filters: SmartFendleFilters
}

export async function saveSmartFendle(
  ctx: WriteContext,
  { id: editedId, ...edit }: SmartFendleEdit,
): Promise<string> {
  if (editedId !== undefined) {
    await change(ctx, { id: editedId, edit, time: await timeOfChange(ctx, editedId) })
    return editedId
  }
  const id = ctx.newId()
  const time = ctx.now
  const payload = smartFendlePayloadSchema.parse(edit)
  const times = { client_updated_at: time, created_at: time, updated_at: time }
  await ctx.insert(smart_fendles, { ...payload, id, user_id: ctx.userId, ...times })
  await ctx.queue({ entity: 'smart_fendle', entityId: id, op: 'upsert', payload })
  return id
}

type Saved = Omit<SmartFendleEdit, 'id'>

/** `after` is null if the smart fendle was deleted. */
export type SmartFendleChange = { id: string; before: Saved; after: Saved | null }

export async function undoSmartFendleChange(
  ctx: WriteContext,
  { id, before, after }: SmartFendleChange,
): Promise<void> {
  const stored = await ctx.tx.get<{ name: string; filters: string; time: string; isGone: number }>(
    Sql`SELECT name, filters, client_updated_at AS time, deleted_at IS NOT NULL AS isGone
    FROM smart_fendles WHERE id = ?`,
    [id],
  )
  const current =
    stored && !stored.isGone ? { ...stored, filters: JSON.parse(stored.filters) } : null
  if (!stored || comparableText(current) !== comparableText(after)) {
    throw new FendleRuleError('This smart fendle has changed since, so it was left as it is.')
  }
  await change(ctx, { id, edit: before, time: laterRowTime(ctx.now, stored.time) })
}

/** Gives the same text for the same name and filters, in whatever order the filters were stored. */
function comparableText(saved: Saved | null): string {
  return JSON.stringify(saved && smartFendlePayloadSchema.parse(saved))
}

async function change(
  ctx: WriteContext,
  { id, edit, time }: { id: string; edit: Saved; time: string },
): Promise<void> {
  const payload = smartFendlePayloadSchema.parse(edit)
  const times = { client_updated_at: time, updated_at: time, deleted_at: null }
  await ctx.update(smart_fendles, id, { ...payload, ...times })
  const op = { entity: 'smart_fendle', entityId: id, op: 'upsert', payload } as const
  await ctx.queue(op, { clientUpdatedAt: time })
}

export async function deleteSmartFendle(ctx: WriteContext, id: string): Promise<void> {
  const time = await timeOfChange(ctx, id)
  const gone = { deleted_at: time, client_updated_at: time, updated_at: time }
  await ctx.update(smart_fendles, id, gone)
  const op = { entity: 'smart_fendle', entityId: id, op: 'delete', payload: {} } as const
  await ctx.queue(op, { clientUpdatedAt: time })
}

/** Always later than the previous change, because the server keeps the latest. */
async function timeOfChange({ tx, now }: WriteContext, id: string): Promise<string> {
  const stored = await tx.get<{ time: string | null }>(
    Sql`SELECT client_updated_at AS time FROM smart_fendles WHERE id = ? AND deleted_at IS NULL`,
    [id],
  )
  if (stored) return laterRowTime(now, stored.time)
  throw new FendleRuleError('This smart fendle is no longer available.')
}
