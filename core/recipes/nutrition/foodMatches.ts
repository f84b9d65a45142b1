import type { ThingId } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import type { FoodMatch, FoodMatches } from '../../wire/recipes'
import { changesOf } from '../reader/guardedChange'
import { hasRefusedChanges, loadRecipeReader, type ReadyRecipe } from '../reader/loadRecipe'
import type { RecipeStore, RecordWrite } from '../reader/recipeStore'
import { liveRecordsOf } from '../records/liveRecords'
import type {
  ChosenFood,
  FoodRecord,
  IngredientLine,
  NutritionEvidence,
} from '../records/recordContents'
import { isMatchOf } from '../service/matchContext'
import { changesOfIngredient, savedFoodFor } from './foodEvidence'
import { ingredientFactId } from './ingredientFactId'
import { recipeFoodPortionMatchesIngredient } from './portionMatches'

/** Thrown if the recipe has unsent or refused changes, or has changed since the server matched its foods. */
export class RecipeChangedDuringMatch extends Error {
  override name = 'RecipeChangedDuringMatch'
}

/** Foods chosen by the person are kept, even if the amount has changed since. */
export async function applyAutomaticRecipeFoodMatches(
  store: RecipeStore,
  {
    recipeId,
    response,
  }: { recipeId: ThingId; response: Extract<FoodMatches, { status: 'ready' }> },
): Promise<void> {
  const loaded = await loadRecipeReader(store, recipeId)
  if (loaded.status !== 'ready' || !isOnServer(loaded)) {
    throw new RecipeChangedDuringMatch('Wait for saved recipe changes before applying a match.')
  }
  if (!isMatchOf(loaded, response.context)) {
    throw new RecipeChangedDuringMatch('The recipe changed while the match was being prepared.')
  }
  const records = foodWrites(loaded, response.matches)
  if (records.length === 0) return
  await store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

/**
 * Whether the server has all changes. The chosen servings may still be unsent, because they don't
 * affect which foods match.
 */
function isOnServer({ state }: ReadyRecipe): boolean {
  if (hasRefusedChanges(state)) return false
  return state.records.every(({ status, content }) => {
    return status === 'saved' || (status === 'pending' && content.kind === 'selection')
  })
}

function foodWrites(loaded: ReadyRecipe, matches: readonly FoodMatch[]): RecordWrite[] {
  const { id: versionId, original, recipe, state } = loaded
  const personalChanges = changesOf(loaded)
  const evidence = liveRecordsOf(state.records, 'nutrition_evidence')
  return recipe.ingredients.flatMap((ingredient, index): RecordWrite[] => {
    const { id: ingredientId, amount } = ingredient
    if (ingredientId === null) return []
    const saved = savedFoodFor(ingredient, evidence, { versionId, original, personalChanges })
    const isChosenByPerson = saved?.content.foodOrigin === 'person'
    if (isChosenByPerson && saved.state === 'current') return []
    const match = matches.find(
      (found) => found.ingredientId === ingredientId && found.index === index,
    )
    const content: NutritionEvidence = isChosenByPerson
      ? saved.content
      : {
          kind: 'nutrition_evidence',
          sourceRevisionId: versionId,
          ingredientId,
          amount,
          personalChanges: changesOfIngredient(personalChanges, ingredientId),
          sessionChanges: [],
          included: !ingredient.optional,
          foodOrigin: 'automatic',
          food: automaticFood(ingredient, match),
        }
    const usualId = ingredientFactId(content)
    // Reuses the ingredient's existing record, so that two records never contradict each other.
    const before =
      saved?.record ??
      evidence.find(
        (record) =>
          record.content.foodOrigin === 'automatic' &&
          record.content.sourceRevisionId === versionId &&
          record.content.ingredientId === ingredientId,
      ) ??
      // A deleted record, or a food chosen for the ingredient's old name, may already have this id.
      state.records.find((record) => record.id === usualId)
    if (before?.deletedAt === null && isSameValue(before.content, content)) return []
    return [{ id: before?.id ?? usualId, expectedRevision: before?.revision ?? 0, content }]
  })
}

function automaticFood(ingredient: IngredientLine, match: FoodMatch | undefined): ChosenFood {
  const food = match?.food
  if (!food || typeof food.id !== 'number') return { type: 'unknown' }
  const { typicalGramsEach, standIn } = match
  const matchingPortion = portionOf(ingredient, food, match.portionIndex)
  return {
    type: 'usda',
    fdcId: food.id,
    record: food,
    ...(matchingPortion && { matchingPortion }),
    ...(typicalGramsEach && { typicalGramsEach }),
    ...(standIn && { standIn }),
  }
}

function portionOf(ingredient: IngredientLine, food: FoodRecord, index: number | undefined) {
  const portion = index === undefined ? undefined : food.portions[index]
  if (index === undefined || !portion) return null
  if (!recipeFoodPortionMatchesIngredient(ingredient, food, portion)) return null
  return { index, unit: ingredient.amount.unit ?? portion.unit }
}
