import { timeBound } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { attributesForWrite } from '@fendles/core/things/attributesForWrite'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import type { WriteContext } from '../runWrite'
import { type LiveThing, liveThing } from './liveThing'
import { stateSeen } from './thingState'

/** A recipe counted as made once more (1) or once less (-1), with its old and new “last made” dates. */
export type RecipeCounted = {
  thingId: ThingId
  added: 1 | -1
  /** How often it has been made now. */
  count: number
  before: string | null
  after: string | null
}

/** Counts each recipe as made once more. */
export function markRecipesMade(
  ctx: WriteContext,
  ids: readonly ThingId[],
): Promise<RecipeCounted[]> {
  return countEach(ctx, ids, 1, async () => ctx.now)
}

/** Counts each recipe as made once less. Skips recipes that were never made. */
export function markRecipesNotMade(
  ctx: WriteContext,
  ids: readonly ThingId[],
): Promise<RecipeCounted[]> {
  // The “last made” date becomes that of the recipe's latest record. An earlier date set by
  // `markRecipesMade` can't be restored, because that function adds no records.
  return countEach(ctx, ids, -1, async (id) => (await recordedTimes(ctx, id)).at(-1) ?? null)
}

/** A recipe's “last made” date is only reverted if it hasn't changed since. */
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
    counted.push({ thingId, added, count, before: recipe.state_at, after })
  }
  return counted
}

/**
 * Runs `change`, which edits the records of when a recipe was made, then updates the recipe's count. `change` returns
 * the id of its operation, because the server only accepts the new count together with that operation.
 */
export async function changeTimesMade(
  ctx: WriteContext,
  recipeId: ThingId,
  change: () => Promise<string>,
): Promise<string> {
  const before = await recordedTimes(ctx, recipeId)
  const countsOpId = await change()
  const after = await recordedTimes(ctx, recipeId)
  const [lastBefore = '', last = ''] = [before.at(-1), after.at(-1)]
  if (before.length === after.length && lastBefore === last) return countsOpId

  const recipe = await liveThing(ctx.tx, recipeId)
  const count = recipeMadeCount(recipe) + after.length - before.length
  const { state_at: current } = recipe
  // `markRecipesMade` sets the date without adding a record, so keep a date that is later than all records.
  const madeAt = current && current > lastBefore && current > last ? current : last || null
  await saveCount(ctx, recipe, { count: Math.max(count, after.length), madeAt, countsOpId })
  return countsOpId
}

async function recordedTimes({ tx }: WriteContext, recipeId: string): Promise<string[]> {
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
