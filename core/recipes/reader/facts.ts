import { newId, type ThingId } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import { recipeAmountUsesHousehold } from '../amounts/amountUnits'
import { changesOfIngredient } from '../nutrition/foodEvidence'
import { ingredientFactId } from '../nutrition/ingredientFactId'
import { withTypicalWeight } from '../nutrition/typicalWeight'
import { liveRecordsOf } from '../records/liveRecords'
import { recipeCookingVersion } from '../records/recipeCookingVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import type {
  ChosenFood,
  IngredientLine,
  IngredientMeasurement,
  IssueAcknowledgment,
  NutritionEvidence,
  RecipeRecord,
  SavedChange,
  VolumeConvention,
} from '../records/recordContents'
import { withSavedChanges } from '../records/savedChanges'
import { changesOf, expectShown, expectUnchanged, loadForChange } from './guardedChange'
import type { ReadyRecipe } from './loadRecipe'
import type { RecipeStore, RecordWrite } from './recipeStore'
import { forgetFinishedWeight } from './selections'

// Saves what the person says about a recipe's ingredients and about issues found in its source. All functions return the
// id of the operation.

const INGREDIENT_CHANGED = 'The ingredient changed. Open it again.'

type SeenIngredient = {
  sourceRevisionId: string
  ingredient: IngredientLine
  /** All the person's changes to the recipe, not only those to this ingredient. */
  personalChanges: readonly SavedChange[]
}

export async function saveIngredientFood(
  store: RecipeStore,
  recipeId: ThingId,
  { food, ...seen }: SeenIngredient & { food: ChosenFood },
): Promise<string> {
  const { loaded, fact } = await loadIngredient(store, recipeId, seen)
  const { amount } = seen.ingredient
  return writeFact(store, recipeId, loaded, {
    kind: 'nutrition_evidence',
    ...fact,
    personalChanges: changesOfIngredient(fact.personalChanges, fact.ingredientId),
    amount,
    included: true,
    foodOrigin: 'person',
    food: withTypicalWeight(food, seen.ingredient),
  })
}

export async function saveIngredientWeight(
  store: RecipeStore,
  recipeId: ThingId,
  { grams, batchScale, ...seen }: SeenIngredient & { grams: number; batchScale: number },
): Promise<string> {
  const { loaded, fact } = await loadIngredient(store, recipeId, seen)
  return writeFact(store, recipeId, loaded, {
    kind: 'ingredient_measurement',
    ...fact,
    batchScale,
    recipeVersion: recipeCookingVersion({ ...fact, batchScale }),
    measurement: { kind: 'edible_weight', grams },
  })
}

async function loadIngredient(store: RecipeStore, recipeId: ThingId, seen: SeenIngredient) {
  const { sourceRevisionId, ingredient, personalChanges } = seen
  const loaded = await loadForChange(store, recipeId)
  expectShown(loaded, sourceRevisionId, INGREDIENT_CHANGED)
  const { id: ingredientId } = ingredient
  const current = loaded.recipe.ingredients.find((line) => line.id === ingredientId)
  const changes = changesOf(loaded)
  const isAsSeen = isSameValue([current, changes], [ingredient, personalChanges])
  expectUnchanged(isAsSeen && ingredientId !== null, INGREDIENT_CHANGED)
  const fact = { sourceRevisionId, personalChanges: changes, sessionChanges: [], ingredientId }
  return { loaded, fact }
}

/** Replaces the ingredient's earlier food or weight. Deletes duplicates, which could contradict the new record. */
function writeFact(
  store: RecipeStore,
  recipeId: ThingId,
  { context, state }: ReadyRecipe,
  content: NutritionEvidence | IngredientMeasurement,
): Promise<string> {
  const { kind, sourceRevisionId, ingredientId } = content
  const usualId = ingredientFactId(content)
  const facts = liveRecordsOf(state.records, kind).filter(
    (fact) =>
      fact.content.sourceRevisionId === sourceRevisionId &&
      fact.content.ingredientId === ingredientId &&
      fact.content.sessionChanges.length === 0,
  )
  // A deleted record is overwritten, because a new one would have the same id.
  const before = state.records.find(({ id }) => id === usualId) ?? facts[0]
  const others = facts.filter((fact) => fact !== before)
  const record = { id: before?.id ?? usualId, expectedRevision: before?.revision ?? 0, content }
  return store.writeGuardedRecords({
    recipeId,
    context,
    records: [record, ...others.map(removed)],
  })
}

/**
 * Chooses which country's cups and spoons an ingredient is measured in. Returns null if that didn't change anything.
 */
export async function setIngredientVolumeConvention(
  store: RecipeStore,
  recipeId: ThingId,
  { convention: volumeConvention, ...seen }: SeenIngredient & { convention: VolumeConvention },
): Promise<string | null> {
  const { loaded, fact } = await loadIngredient(store, recipeId, seen)
  const { sourceRevisionId, ingredientId: id } = fact
  if (seen.ingredient.amount.volumeConvention === volumeConvention) return null

  // Leaves out automatic repairs, which must not be saved as the person's change.
  const withoutRepairs = withSavedChanges(loaded.original, changesOf(loaded))
  const line = withoutRepairs.ingredients.find((other) => other.id === id)
  if (!line || !recipeAmountUsesHousehold(line.amount)) {
    throw new RecipeRuleError('Choose a standard for a cup or spoon.')
  }
  const value = { ...line, amount: { ...line.amount, volumeConvention } }
  const [before] = liveRecordsOf(loaded.state.records, 'personal_change').filter(
    ({ content }) =>
      content.sourceRevisionId === sourceRevisionId &&
      content.target.type === 'ingredient' &&
      content.target.id === id,
  )
  const record: RecordWrite = {
    id: before?.id ?? newId(),
    expectedRevision: before?.revision ?? 0,
    content: {
      kind: 'personal_change',
      sourceRevisionId,
      target: { type: 'ingredient', id, value },
    },
  }
  const records = [record, ...forgetFinishedWeight(loaded)]
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

export async function setIssueAcknowledged(
  store: RecipeStore,
  recipeId: ThingId,
  answer: Omit<IssueAcknowledgment, 'kind'> & {
    /** The acknowledgment that was already saved when the issue was shown. */
    expected: { id: string; revision: number } | null
  },
): Promise<string> {
  const { sourceRevisionId, field, reason, acknowledged, expected } = answer
  const loaded = await loadForChange(store, recipeId)
  const changedMessage = 'This source issue changed. Open it again.'
  expectShown(loaded, sourceRevisionId, changedMessage)
  const isIssue = (issue: { field: string; reason: string }) =>
    issue.field === field && issue.reason === reason
  expectUnchanged(loaded.original.issues.some(isIssue), changedMessage)
  // If two devices have saved answers, both are ignored. The new answer replaces them.
  const [before, ...others] = liveRecordsOf(loaded.state.records, 'issue_acknowledgment').filter(
    ({ content }) => content.sourceRevisionId === sourceRevisionId && isIssue(content),
  )
  const current = others.length === 0 ? before : undefined
  const isAsSeen = current?.id === expected?.id && current?.revision === expected?.revision
  expectUnchanged(isAsSeen, 'This issue changed. Open it again.')
  const record: RecordWrite = {
    id: before?.id ?? newId(),
    expectedRevision: before?.revision ?? 0,
    content: { kind: 'issue_acknowledgment', sourceRevisionId, field, reason, acknowledged },
  }
  const records = [record, ...others.map(removed)]
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

function removed({ id, revision: expectedRevision, content }: RecipeRecord): RecordWrite {
  return { id, expectedRevision, content, op: 'delete' }
}
