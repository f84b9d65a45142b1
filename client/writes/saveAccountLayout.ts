// Nothing uses this yet.

import { laterRowTime } from '@fendles/core/dates/rowTime'
import { accountLayoutProblem } from '@fendles/core/layouts/accountLayoutProblem'
import { account_layouts } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { WriteContext } from './runWrite'

/** Saves a layout, such as the order of the bottom bar, for all the person's devices. */
export async function saveAccountLayout(
  ctx: WriteContext,
  { name, value }: { name: string; value: Record<string, unknown> },
): Promise<void> {
  const problem = accountLayoutProblem(value)
  if (problem !== null) throw new WriteContractError(problem)
  const id = pairId(ctx.userId, name)
  const stored = await ctx.tx.get<{ madeAt: string; savedAt: string }>(
    Sql`SELECT created_at AS madeAt, client_updated_at AS savedAt FROM account_layouts WHERE id = ?`,
    [id],
  )
  const time = laterRowTime(ctx.now, stored?.savedAt)
  await ctx.upsert(account_layouts, {
    id,
    user_id: ctx.userId,
    name,
    value,
    client_updated_at: time,
    created_at: stored?.madeAt ?? time,
    updated_at: time,
  })
  await ctx.queue(
    { entity: 'account_layout', entityId: ctx.userId, op: 'upsert', payload: { name, value } },
    { clientUpdatedAt: time },
  )
}
