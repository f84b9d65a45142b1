import { fendleCreateProblem } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { planTopFendleColours } from './fendleColours'
import { refuseIf } from './fendleRuleError'
import { depthAfterMove, liveFendle, liveFendlesUnder } from './liveFendles'

export type NewFendle = {
  id?: FendleId
  name: string
  parentId: FendleId | null
}

export async function createFendle(
  ctx: WriteContext,
  { id = ctx.newId(), name: typed, parentId }: NewFendle,
): Promise<FendleId> {
  const { tx } = ctx
  const parent = parentId === null ? null : await liveFendle(tx, parentId)
  const siblings = await liveFendlesUnder(tx, parentId)
  const levels = await depthAfterMove(tx, parentId, [id])
  refuseIf(fendleCreateProblem({ name: typed, parentId, parent, siblings, levels }))

  const name = typed.trim()
  const color = parentId === null ? await colourOfNewTop(ctx, { id, name }) : undefined
  const next = await tx.get<{ slot: number }>(
    Sql`SELECT coalesce(max(sort_order) + 1, 0) AS slot FROM categories
    WHERE parent_id IS ? AND deleted_at IS NULL`,
    [parentId],
  )
  const sortOrder = next?.slot ?? 0
  await ctx.insert(fendles, {
    id,
    user_id: ctx.userId,
    name,
    parent_id: parentId,
    color,
    sort_order: sortOrder,
    client_updated_at: ctx.now,
    created_at: ctx.now,
    updated_at: ctx.now,
  })
  const payload = { name, parentId, color, sortOrder }
  await ctx.queue({ entity: 'category', entityId: id, op: 'upsert', payload })
  return id
}

async function colourOfNewTop({ tx }: WriteContext, fendle: { id: FendleId; name: string }) {
  const plan = await planTopFendleColours(tx, fendle)
  return plan.find(({ id }) => id === fendle.id)?.color
}
