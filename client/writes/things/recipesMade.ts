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
    // When the time before was, nobody kept.
    if (count >= 0) await saveCount(ctx, recipe, { count, madeAt: null })
  }
}

async function saveCount(
  ctx: WriteContext,
  recipe: LiveThing,
  { count, madeAt }: { count: number; madeAt: string | null },
): Promise<void> {
  const { madeCount: _, ...rest } = attributesForWrite(recipe.attributes)
  const attributes = count > 0 ? { ...rest, madeCount: count } : rest
  const state = count > 0 ? 'made' : null
  const row = { state, state_at: madeAt, attributes, updated_at: ctx.now }
  await ctx.update(things, recipe.id, row)
  const payload = { state, stateAt: madeAt, attributes, expectedFields: stateSeen(recipe) }
  await ctx.queue({ entity: 'entity', entityId: recipe.id, op: 'upsert', payload })
}
