import {
  FENDLE_GONE_PROBLEM,
  fendleDescribeProblem,
  fendleRenameProblem,
} from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { changeFendle } from './changeFendle'
import { FENDLE_CHANGED_SINCE, FendleRuleError, refuseIf } from './fendleRuleError'
import { liveFendle, liveFendlesUnder } from './liveFendles'

const MAX_ICON_CHARS = 32

export async function renameFendle(
  ctx: WriteContext,
  { fendleId, name }: { fendleId: FendleId; name: string },
): Promise<void> {
  const fendle = await liveFendle(ctx.tx, fendleId)
  const siblings = fendle ? await liveFendlesUnder(ctx.tx, fendle.parentId) : []
  refuseIf(fendleRenameProblem({ fendle, name, siblings }))
  await changeFendle(ctx, fendleId, { name: name.trim() })
}

export async function setFendleDescription(
  ctx: WriteContext,
  { fendleId, description }: { fendleId: FendleId; description: string | null },
): Promise<void> {
  const fendle = await liveFendle(ctx.tx, fendleId)
  refuseIf(fendleDescribeProblem({ fendle, description }))
  await changeFendle(ctx, fendleId, { description })
}

/** Pass `NO_COLOUR_HEX` for "no colour". */
export async function setFendleColor(
  ctx: WriteContext,
  { fendleId, color }: { fendleId: FendleId; color: string },
): Promise<void> {
  await refuseIfGone(ctx, fendleId)
  await changeFendle(ctx, fendleId, { color })
}

export async function setFendleIcon(
  ctx: WriteContext,
  { fendleId, icon }: { fendleId: FendleId; icon: string | null },
): Promise<void> {
  refuseIf([...(icon ?? '')].length > MAX_ICON_CHARS ? 'Choose a shorter icon.' : null)
  await refuseIfGone(ctx, fendleId)
  await changeFendle(ctx, fendleId, { icon })
}

type FendleFields = Partial<Record<'name' | 'description' | 'color' | 'icon', string | null>>

type FendleEdit = { fendleId: FendleId; before: FendleFields; after: FendleFields }

export async function undoFendleEdit(
  ctx: WriteContext,
  { fendleId, before, after }: FendleEdit,
): Promise<void> {
  const current = await ctx.tx.get<Required<FendleFields>>(
    Sql`SELECT name, description, color, icon FROM categories WHERE id = ? AND deleted_at IS NULL`,
    [fendleId],
  )
  if (!current) throw new FendleRuleError(FENDLE_GONE_PROBLEM)
  const fields = Object.keys(after) as (keyof FendleFields)[]
  refuseIf(fields.every((field) => current[field] === after[field]) ? null : FENDLE_CHANGED_SINCE)
  const { name, ...others } = before
  if (name) await renameFendle(ctx, { fendleId, name })
  else await changeFendle(ctx, fendleId, others)
}

type FendlePin = {
  fendleId: FendleId
  isPinned: boolean
  /** Pass the original time to restore a pin to its old position. */
  pinnedAt?: string | null
}

export async function setFendlePinned(
  ctx: WriteContext,
  { fendleId, isPinned, pinnedAt }: FendlePin,
): Promise<void> {
  await refuseIfGone(ctx, fendleId)
  await changeFendle(ctx, fendleId, { pinnedAt: isPinned ? (pinnedAt ?? ctx.now) : null })
}

async function refuseIfGone({ tx }: WriteContext, fendleId: FendleId): Promise<void> {
  refuseIf((await liveFendle(tx, fendleId)) ? null : FENDLE_GONE_PROBLEM)
}
