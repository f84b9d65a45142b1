import { timeBound } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { stateSeen } from './thingState'

/** Counts recipes as made once more, however often one is named. */
export async function markRecipesMade(ctx: WriteContext, ids: readonly string[]): Promise<void> {
  for (const id of new Set(ids)) {
    const recipe = await liveThing(ctx.tx, id)
    await saveCount(ctx, recipe, { count: recipeMadeCount(recipe) + 1, madeAt: ctx.now })
  }
}

/** Takes one time back. Those that were never made stay as they are. */
export async function markRecipesNotMade(ctx: WriteContext, ids: readonly string[]): Promise<void> {
  for (const id of new Set(ids)) {
    const recipe = await liveThing(ctx.tx, id)
    const count = recipeMadeCount(recipe) - 1
    // When the time before was, only those with a date tell.
    const madeAt = (await timesWithDate(ctx, id)).at(-1) ?? null
    if (count >= 0) await saveCount(ctx, recipe, { count, madeAt })
  }
}

/** Changes a recipe's times made that have a date. Each of them counts among all its times. */
export async function countingTimesMade<Result>(
  ctx: WriteContext,
  recipeId: ThingId,
  change: () => Promise<Result>,
): Promise<Result> {
  const before = await timesWithDate(ctx, recipeId)
  const result = await change()
  const after = await timesWithDate(ctx, recipeId)
  const [lastBefore = '', last = ''] = [before.at(-1), after.at(-1)]
  if (before.length === after.length && lastBefore === last) return result

  const recipe = await liveThing(ctx.tx, recipeId)
  const count = recipeMadeCount(recipe) + after.length - before.length
  const { state_at: known } = recipe
  // A later one may have been counted without a date.
  const madeAt = known && known > lastBefore && known > last ? known : last || null
  await saveCount(ctx, recipe, { count: Math.max(count, after.length), madeAt })
  return result
}

/** Oldest first. */
async function timesWithDate({ tx }: WriteContext, recipeId: string): Promise<string[]> {
  const rows = await tx.getAll<{ occurredAt: string }>(
    Sql`SELECT content ->> '$.occurredAt' AS occurredAt FROM recipe_records
    WHERE recipe_id = ? AND deleted_at IS NULL AND content ->> '$.kind' = 'occurrence'`,
    [recipeId],
  )
  return rows.map(({ occurredAt }) => timeBound(occurredAt)).sort()
}

async function saveCount(
  ctx: WriteContext,
  recipe: LiveThing,
  { count, madeAt }: { count: number; madeAt: string | null },
): Promise<void> {
  const { madeCount: _, ...rest } = attributesForWrite(recipe.attributes)
  const isMade = count > 0
  const attributes = isMade ? { ...rest, madeCount: count } : rest
  const [state, stateAt] = isMade ? ['made', madeAt] : [null, null]
  const row = { state, state_at: stateAt, attributes, updated_at: ctx.now }
  await ctx.update(things, recipe.id, row)
  const payload = { state, stateAt, attributes, expectedFields: stateSeen(recipe) }
  await ctx.queue({ entity: 'entity', entityId: recipe.id, op: 'upsert', payload })
}
