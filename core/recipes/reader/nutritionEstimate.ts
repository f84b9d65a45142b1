import { z } from 'zod'
import type { ThingId } from '../../ids/recordId'
import { compareTexts } from '../../values/compareTexts'
import { canonicalJson } from '../../values/isSameValue'
import { parsedJson } from '../../values/parsedJson'
import { recipeFoodCanImprove, savedFoodFor } from '../nutrition/foodEvidence'
import { applyAutomaticRecipeFoodMatches, RecipeChangedDuringMatch } from '../nutrition/foodMatches'
import { recipeEvidenceNeedsTypicalWeight } from '../nutrition/recipeEvidenceNeedsTypicalWeight'
import { liveRecordsOf } from '../records/liveRecords'
import type { RecipeNetwork } from '../service/recipeNetwork'
import { changesOf } from './guardedChange'
import { isSettled, loadRecipeReader } from './loadRecipe'
import type { RecipeStore } from './recipeStore'

// The server matches a recipe's ingredients to foods. This device stores the outcome, and only asks
// again if the recipe has changed or `force` is set.

/** Increase this when the matching changes, so that all recipes are matched again. */
const MATCHING_VERSION = 2

const outcomeSchema = z.object({
  key: z.string(),
  /** The revisions of the recipe's records before the foods were added. */
  before: z.string().optional(),
  status: z.enum(['done', 'consent', 'needs_review', 'failed']),
})

type Outcome = z.infer<typeof outcomeSchema>['status']

/**
 * "waiting": the server doesn't have the whole recipe yet. "changed": the recipe changed during the request, which
 * can be repeated.
 */
type EstimateResult = Outcome | 'waiting' | 'changed'

type EstimateState = {
  status: Outcome | 'waiting' | 'unattempted' | 'running'
  /** How many foods could improve if they were matched again. */
  improvable: number
}

/** If two screens ask at the same time, they share one request. */
const underWay = new Map<ThingId, Promise<EstimateResult>>()

export async function automaticNutritionState(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<EstimateState> {
  const foods = await readFoods(store, recipeId)
  if (!foods) return { status: 'waiting', improvable: 0 }
  const { improvable, complete } = foods
  if (underWay.has(recipeId)) return { status: 'running', improvable }
  const untried = complete ? 'done' : 'unattempted'
  return { status: (await readOutcome(store, recipeId, foods)) ?? untried, improvable }
}

export function estimateNutrition(
  store: RecipeStore,
  recipeId: ThingId,
  request: { network: Pick<RecipeNetwork, 'matchFoods'>; force?: boolean },
): Promise<EstimateResult> {
  const running = underWay.get(recipeId)
  if (running) return running
  const run = estimate(store, recipeId, request).finally(() => underWay.delete(recipeId))
  underWay.set(recipeId, run)
  return run
}

async function estimate(
  store: RecipeStore,
  recipeId: ThingId,
  { network, force = false }: { network: Pick<RecipeNetwork, 'matchFoods'>; force?: boolean },
): Promise<EstimateResult> {
  const foods = await readFoods(store, recipeId)
  if (!foods) return 'waiting'
  const tried = await readOutcome(store, recipeId, foods)
  if (tried && !force) return tried
  const saveOutcome = (key: string, status: Outcome) =>
    store.setLocal(
      ['automatic-nutrition', recipeId],
      JSON.stringify({ key, before: foods.records, status }),
    )

  const needsNone = foods.complete && !(force && foods.improvable > 0)
  const result = needsNone ? 'done' : await matchFoods(store, recipeId, network)
  if (result === 'changed') return result
  // Adding the foods changed the recipe's state. The outcome is stored with the new state, so that the next attempt
  // finds it.
  const after = result === 'done' ? await readFoods(store, recipeId, { unsent: true }) : null
  await saveOutcome((after ?? foods).key, result)
  return result
}

async function matchFoods(
  store: RecipeStore,
  recipeId: ThingId,
  network: Pick<RecipeNetwork, 'matchFoods'>,
): Promise<Outcome | 'changed'> {
  try {
    const response = await network.matchFoods(recipeId)
    switch (response.status) {
      case 'ready':
        await applyAutomaticRecipeFoodMatches(store, { recipeId, response })
        return 'done'
      case 'consent_required':
        return 'consent'
      case 'changed':
      case 'needs_review':
        return response.status
      default:
        return 'failed'
    }
  } catch (error) {
    return error instanceof RecipeChangedDuringMatch ? 'changed' : 'failed'
  }
}

/**
 * The stored outcome, or null if the recipe has changed since. If the server refuses the added
 * foods, the recipe returns to its state without them. The outcome still counts then, so that this
 * device doesn't add the foods again.
 */
async function readOutcome(
  store: RecipeStore,
  recipeId: ThingId,
  { key, records }: Pick<KnownFoods, 'key' | 'records'>,
): Promise<Outcome | null> {
  const stored = await store.getLocal(['automatic-nutrition', recipeId])
  const outcome = outcomeSchema.safeParse(parsedJson(stored)).data
  return outcome?.key === key || outcome?.before === records ? (outcome?.status ?? null) : null
}

type KnownFoods = {
  /** Everything that the choice of foods depends on. */
  key: string
  /** The revisions of all the recipe's records. */
  records: string
  complete: boolean
  improvable: number
}

/** Null while the recipe has unsent changes, unless `unsent` is set. */
async function readFoods(
  store: RecipeStore,
  recipeId: ThingId,
  { unsent = false } = {},
): Promise<KnownFoods | null> {
  const loaded = await loadRecipeReader(store, recipeId)
  if (loaded.status !== 'ready' || !(unsent || isSettled(loaded.state))) return null
  const { id: versionId, original, recipe, state } = loaded
  const personalChanges = changesOf(loaded)
  const evidence = liveRecordsOf(state.records, 'nutrition_evidence')
    .filter(({ content }) => content.sourceRevisionId === versionId)
    .sort((a, b) => compareTexts(a.id, b.id))
  const foods = recipe.ingredients.map((ingredient) => {
    const saved = savedFoodFor(ingredient, evidence, { versionId, original, personalChanges })
    return { ingredient, food: saved?.state === 'current' ? saved.content : null }
  })
  return {
    key: canonicalJson({
      matching: MATCHING_VERSION,
      versionId,
      personalChanges,
      ingredients: recipe.ingredients,
      evidence: evidence.map(({ content }) => content),
    }),
    records: canonicalJson({
      matching: MATCHING_VERSION,
      ...Object.fromEntries(loaded.context.records.map(({ id, revision }) => [id, revision])),
    }),
    complete: foods.every(
      ({ ingredient, food }) => food && !recipeEvidenceNeedsTypicalWeight(ingredient, food),
    ),
    improvable: foods.filter(({ food }) => food?.included && recipeFoodCanImprove(food)).length,
  }
}
