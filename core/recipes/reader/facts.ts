import { newId, type ThingId } from '../../ids/recordId'
import { recipeAmountUsesHousehold } from '../amounts/amountUnits'
import { composeRecipe } from '../records/composeRecipe'
import { liveRecordsOf } from '../records/liveRecords'
import { recipeCookingVersion } from '../records/recipeCookingVersion'
import { RecipeRuleError } from '../records/recipeRuleError'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type {
  IngredientLine,
  IngredientMeasurement,
  IssueAcknowledgment,
  NutritionEvidence,
  SavedChange,
  VolumeConvention,
} from '../records/recordContents'
import { changesOf, expectShown, expectUnchanged, loadToChange } from './guardedChange'
import type { ReadyRecipe } from './loadRecipe'
import type { RecipeStore, RecordWrite } from './recipeStore'
import { forgetFinishedWeight } from './selections'

// What the person knows of a recipe's ingredients, and what they say to doubts about its reading. Each
// fact holds for the recipe as they saw it.

type FactWrite<Content> = {
  recordId: string
  /** 0 for a new fact. */
  expectedRevision: number
  content: Content
  /** The cook that it is for. */
  sessionId?: string
}

const INGREDIENT_CHANGED = 'The ingredient changed. Open it again.'

/** The food that an ingredient is, as the person chose it. */
export async function saveNutritionEvidence(
  store: RecipeStore,
  recipeId: ThingId,
  { recordId, expectedRevision, content, sessionId }: FactWrite<NutritionEvidence>,
): Promise<string> {
  const loaded = await loadToChange(store, recipeId, sessionId)
  expectShown(loaded, content.sourceRevisionId, 'The recipe changed. Open the ingredient again.')
  const ingredient = loaded.recipe.ingredients.find(({ id }) => id === content.ingredientId)
  const isAsSeen =
    ingredient !== undefined &&
    recipeValuesEqual(content.amount, ingredient.amount) &&
    isForRecipe(loaded, content)
  expectUnchanged(isAsSeen, INGREDIENT_CHANGED)
  const fact = {
    id: recordId,
    expectedRevision,
    content: { ...content, foodOrigin: 'person' as const },
  }
  expectOwnFact(loaded, fact, 'The food details changed. Open the ingredient again.')
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records: [fact] })
}

/** What the person weighed of an ingredient. */
export async function saveIngredientMeasurement(
  store: RecipeStore,
  recipeId: ThingId,
  { recordId, expectedRevision, content, sessionId }: FactWrite<IngredientMeasurement>,
): Promise<string> {
  const loaded = await loadToChange(store, recipeId, sessionId)
  expectShown(loaded, content.sourceRevisionId, 'The recipe changed. Open the ingredient again.')
  const batchScale = (loaded.session ?? loaded.selection)?.batchScale ?? 1
  const isAsSeen =
    loaded.recipe.ingredients.some(({ id }) => id === content.ingredientId) &&
    content.batchScale === batchScale &&
    content.recipeVersion === recipeCookingVersion({ ...content, batchScale }) &&
    isForRecipe(loaded, content)
  expectUnchanged(isAsSeen, 'The ingredient or batch changed. Open it again.')
  const fact = { id: recordId, expectedRevision, content }
  expectOwnFact(loaded, fact, 'The ingredient measurement changed. Open it again.')
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records: [fact] })
}

/** Whose cups and spoons an ingredient is measured in. Null if it has been so already. */
export async function setIngredientVolumeConvention(
  store: RecipeStore,
  recipeId: ThingId,
  change: {
    sourceRevisionId: string
    /** As the person saw it. */
    ingredient: IngredientLine
    personalChanges: readonly SavedChange[]
    convention: VolumeConvention | null
  },
): Promise<string | null> {
  const { sourceRevisionId, ingredient, convention: volumeConvention } = change
  const loaded = await loadToChange(store, recipeId)
  expectShown(loaded, sourceRevisionId, INGREDIENT_CHANGED)
  const { id } = ingredient
  const shown = loaded.recipe.ingredients.find((line) => line.id === id)
  const changes = changesOf(loaded)
  const isAsSeen =
    id !== null && recipeValuesEqual([shown, changes], [ingredient, change.personalChanges])
  expectUnchanged(isAsSeen, INGREDIENT_CHANGED)
  if (ingredient.amount.volumeConvention === volumeConvention) return null

  // A repair isn't the person's change, so it mustn't get into one.
  const own = composeRecipe(
    loaded.original,
    changes.map(({ content }) => content),
  )
  const line = own.ingredients.find((other) => other.id === id)
  if (id === null || !line || !recipeAmountUsesHousehold(line.amount)) {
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
      ...{ kind: 'personal_change', sourceRevisionId },
      target: { type: 'ingredient', id, value },
    },
  }
  const records = [record, ...forgetFinishedWeight(loaded)]
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

/** What the person says to something doubtful in the reading. */
export async function setIssueAcknowledged(
  store: RecipeStore,
  recipeId: ThingId,
  answer: Omit<IssueAcknowledgment, 'kind'> & {
    /** The answer that the person saw. */
    expected: { id: string; revision: number } | null
  },
): Promise<string> {
  const { sourceRevisionId, field, reason, acknowledged, expected } = answer
  const loaded = await loadToChange(store, recipeId)
  const gone = 'This source issue changed. Open it again.'
  expectShown(loaded, sourceRevisionId, gone)
  const isIssue = (issue: { field: string; reason: string }) =>
    issue.field === field && issue.reason === reason
  expectUnchanged(loaded.original.issues.some(isIssue), gone)
  // Two devices may each have answered: then neither counted, and this answer replaces both.
  const [before, ...others] = liveRecordsOf(loaded.state.records, 'issue_acknowledgment').filter(
    ({ content }) => content.sourceRevisionId === sourceRevisionId && isIssue(content),
  )
  const seen = others.length === 0 ? before : undefined
  const isAsSeen = seen?.id === expected?.id && seen?.revision === expected?.revision
  expectUnchanged(isAsSeen, 'This issue changed. Open it again.')
  const record: RecordWrite = {
    id: before?.id ?? newId(),
    expectedRevision: before?.revision ?? 0,
    content: { kind: 'issue_acknowledgment', sourceRevisionId, field, reason, acknowledged },
  }
  const removed = others.map(({ id, revision: expectedRevision, content }): RecordWrite => {
    return { id, expectedRevision, content, op: 'delete' }
  })
  const records = [record, ...removed]
  return store.writeGuardedRecords({ recipeId, context: loaded.context, records })
}

function isForRecipe(
  loaded: ReadyRecipe,
  { personalChanges, sessionChanges }: NutritionEvidence | IngredientMeasurement,
): boolean {
  const changes = [changesOf(loaded), loaded.session?.sessionChanges ?? []]
  return recipeValuesEqual([personalChanges, sessionChanges], changes)
}

/** A fact is changed over the one that the person saw, or is new. */
function expectOwnFact(
  { state }: ReadyRecipe,
  fact: {
    id: string
    expectedRevision: number
    content: NutritionEvidence | IngredientMeasurement
  },
  message: string,
): void {
  const stored = state.records.find(({ id }) => id === fact.id)
  const { kind, ingredientId } = fact.content
  const isAsSeen = stored
    ? stored.deletedAt === null &&
      stored.revision === fact.expectedRevision &&
      stored.content.kind === kind &&
      stored.content.ingredientId === ingredientId
    : fact.expectedRevision === 0
  expectUnchanged(isAsSeen, message)
}
