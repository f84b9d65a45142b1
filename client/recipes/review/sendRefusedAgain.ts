import type { ThingId } from '@fendles/core/ids/recordId'
import { type RecipeNow, rebaseAction } from '@fendles/core/recipes/changes/rebaseAction'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { dismissRefusals } from '../../upload/dismissRefusals'
import { readRecipeContext, readRecipeRecords } from '../../writes/recipes/recipeRecords'
import { readThings, writeRecipeAction } from '../../writes/recipes/writeRecipeAction'
import type { WriteContext } from '../../writes/runWrite'
import { changeTimesMade } from '../../writes/things/recipesMade'
import { readRefusedRecipeChanges } from './refusedRecipeChanges'

/**
 * Applies a recipe's refused changes to its current state, in their original order, and queues them
 * again. If the server refuses a change again, the person has to review the recipe again.
 */
export async function sendRefusedAgain(ctx: WriteContext, recipeId: ThingId): Promise<void> {
  const refused = await readRefusedRecipeChanges(ctx.tx, recipeId)
  await dropRefused(ctx, recipeId)
  for (const { action } of refused) {
    if (!action) throw new RecipeRuleError('A saved change could not be read.')
    const rebased = rebaseAction(action, await readNow(ctx, action), {
      newId: ctx.newId,
      at: ctx.now,
    })
    if (rebased) await changeTimesMade(ctx, recipeId, () => writeRecipeAction(ctx, rebased))
  }
}

export async function dropRefused(ctx: WriteContext, recipeId: ThingId): Promise<void> {
  const refused = await readRefusedRecipeChanges(ctx.tx, recipeId)
  await dismissRefusals(
    ctx,
    refused.map(({ opId }) => opId),
  )
}

async function readNow(
  { tx, userId }: WriteContext,
  { recipeId, taskPreconditions }: RecipeActionPayload,
): Promise<RecipeNow> {
  const recipe = (await readThings(tx, [recipeId])).get(recipeId)
  const context = await readRecipeContext(tx, userId, recipeId)
  if (!context || recipe?.deleted_at !== null) {
    throw new RecipeRuleError('Restore the recipe before saving this change.')
  }
  return {
    context,
    records: await readRecipeRecords(tx, userId, recipeId),
    tasks: await readThings(
      tx,
      taskPreconditions.map(({ id }) => id),
    ),
  }
}
