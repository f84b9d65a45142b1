import { timeBound } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { stateSeen } from './thingState'

/** A recipe that was counted once more or once less, and when it was last made before and after that. */
export type RecipeCounted = {
  thingId: ThingId
  added: 1 | -1
  before: string | null
  after: string | null
}

/** Counts recipes as made once more, however often one is named. */
export function markRecipesMade(
  ctx: WriteContext,
  ids: readonly ThingId[],
): Promise<RecipeCounted[]> {
  return countEach(ctx, ids, 1, async () => ctx.now)
}

/** Takes one time back. Those that were never made stay as they are. */
export function markRecipesNotMade(
  ctx: WriteContext,
  ids: readonly ThingId[],
): Promise<RecipeCounted[]> {
  // When the time before was, only those with a date tell.
  return countEach(ctx, ids, -1, async (id) => (await timesWithDate(ctx, id)).at(-1) ?? null)
}

/** A date that has changed since stays. */
export async function undoRecipesCounted(
  ctx: WriteContext,
  counted: readonly RecipeCounted[],
): Promise<void> {
  for (const { thingId, added, before, after } of counted) {
    const recipe = await liveThing(ctx.tx, thingId)
    const madeAt = recipe.state_at === after ? before : recipe.state_at
    await saveCount(ctx, recipe, { count: recipeMadeCount(recipe) - added, madeAt })
  }
}

async function countEach(
  ctx: WriteContext,
  ids: readonly ThingId[],
  added: 1 | -1,
  lastMadeAt: (id: ThingId) => Promise<string | null>,
): Promise<RecipeCounted[]> {
  const counted: RecipeCounted[] = []
  for (const thingId of new Set(ids)) {
    const recipe = await liveThing(ctx.tx, thingId)
    const count = recipeMadeCount(recipe) + added
    if (count < 0) continue
    const madeAt = await lastMadeAt(thingId)
    await saveCount(ctx, recipe, { count, madeAt })
    const after = count > 0 ? madeAt : null
    counted.push({ thingId, added, before: recipe.state_at, after })
  }
  return counted
}

/**
 * Changes a recipe's times made that have a date. Each of them counts among all its times, unless the
 * server refuses the change: `change` gives its operation's id.
 */
export async function countingTimesMade(
  ctx: WriteContext,
  recipeId: ThingId,
  change: () => Promise<string>,
): Promise<string> {
  const before = await timesWithDate(ctx, recipeId)
  const countsOpId = await change()
  const after = await timesWithDate(ctx, recipeId)
  const [lastBefore = '', last = ''] = [before.at(-1), after.at(-1)]
  if (before.length === after.length && lastBefore === last) return countsOpId

  const recipe = await liveThing(ctx.tx, recipeId)
  const count = recipeMadeCount(recipe) + after.length - before.length
  const { state_at: known } = recipe
  // A later one may have been counted without a date.
  const madeAt = known && known > lastBefore && known > last ? known : last || null
  await saveCount(ctx, recipe, { count: Math.max(count, after.length), madeAt, countsOpId })
  return countsOpId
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
  { count, madeAt, countsOpId }: { count: number; madeAt: string | null; countsOpId?: string },
): Promise<void> {
  const { madeCount: _, ...rest } = attributesForWrite(recipe.attributes)
  const isMade = count > 0
  const attributes = isMade ? { ...rest, madeCount: count } : rest
  const [state, stateAt] = isMade ? ['made', madeAt] : [null, null]
  const row = { state, state_at: stateAt, attributes, updated_at: ctx.now }
  await ctx.update(things, recipe.id, row)
  const payload = { state, stateAt, attributes, expectedFields: stateSeen(recipe), countsOpId }
  await ctx.queue({ entity: 'entity', entityId: recipe.id, op: 'upsert', payload })
}
