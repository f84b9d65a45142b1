import type { ThingId } from '../../ids/recordId'
import { composeRecipe } from '../records/composeRecipe'
import {
  changeRecipeCook,
  changeRecipeCookBatch,
  checkRecipeUse,
  moveRecipeCook,
  restartRecipeCook,
  startRecipeCook,
} from '../records/cookingSession'
import { liveRecordsOf } from '../records/liveRecords'
import { withValidFinishedWeight } from '../records/recipeCookingVersion'
import { matchingRecipeRepair } from '../records/recipeRepairs'
import { RecipeRuleError } from '../records/recipeRuleError'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type {
  CookingSession,
  PersonalChange,
  RecipeSelection,
  RecipeVersion,
  SavedChange,
} from '../records/recordContents'
import { cookFoods } from './cookFoods'
import { changesOf, expectSeen, type SeenVersion } from './guardedChange'
import { hasRefusedChanges, loadRecipeReader, type ReadyRecipe } from './loadRecipe'
import type { RecipeStore } from './recipeStore'
import { selectionWrite } from './selections'

type CookInput = SeenVersion & {
  sessionId: string
  selection: RecipeSelection
  sessionChanges?: readonly PersonalChange[]
}

export async function startCook(
  store: RecipeStore,
  recipeId: ThingId,
  cook: CookInput,
): Promise<string> {
  const loaded = await loadForCooking(store, recipeId, cook)
  const content = newSession(loaded, cook)
  return store.writeRecord(recipeId, { id: cook.sessionId, expectedRevision: 0, content })
}

/** Restarts a cooking session with the recipe's current state. */
export async function beginCookAnew(
  store: RecipeStore,
  recipeId: ThingId,
  cook: CookInput,
): Promise<string> {
  const { sessionRow: row, session: before } = await loadRecipeReader(store, {
    recipeId,
    sessionId: cook.sessionId,
  })
  if (!row || !before) throw new RecipeRuleError(COOK_UNAVAILABLE)
  if (before.finishedAt) throw new RecipeRuleError('Start a new cook after finishing.')
  const session = newSession(await loadForCooking(store, recipeId, cook), cook)
  const isChanged = !recipeValuesEqual(session.sessionChanges, before.sessionChanges)
  const sessionChangesRevision = before.sessionChangesRevision + (isChanged ? 1 : 0)
  const content = { ...before, ...session, sessionChangesRevision }
  return store.writeRecord(recipeId, { id: row.id, expectedRevision: row.revision, content })
}

type CookAction =
  | { type: 'move'; stepId: string }
  /** Ticks or unticks an ingredient of a step. */
  | { type: 'check'; stepId: string; useId: string; checked: boolean }
  /** Changes the recipe for this cooking session only. */
  | { type: 'change'; change: PersonalChange }
  | { type: 'restart' }

/** Returns the new revision of the cooking session. */
export async function updateCook(
  store: RecipeStore,
  recipeId: ThingId,
  { sessionId, ...action }: CookAction & { sessionId: string },
): Promise<number> {
  const cook = await loadCook(store, recipeId, sessionId)
  if (cook.session.finishedAt) throw new RecipeRuleError('This cook is already finished.')
  return writeSession(store, cook, sessionAfter(cook, action))
}

/**
 * If the person has corrected how many servings the recipe makes since the session began, the
 * session takes that over too. Otherwise, `selection` wouldn't fit the recipe as it is cooked.
 */
export async function changeCookServings(
  store: RecipeStore,
  recipeId: ThingId,
  { sessionId, selection }: { sessionId: string; selection: RecipeSelection },
): Promise<number> {
  const cook = await loadCook(store, recipeId, sessionId)
  const current = await loadRecipeReader(store, { recipeId })
  const isSameVersion = current.status === 'ready' && current.id === cook.id
  const { yield: value } = isSameVersion ? current.recipe : cook.recipe
  const target = { type: 'yield', value } as const
  const change = { kind: 'personal_change', sourceRevisionId: cook.id, target } as const
  const session =
    value === cook.recipe.yield ? cook.session : sessionAfter(cook, { type: 'change', change })
  return writeSession(store, cook, changeRecipeCookBatch(session, { yield: value }, selection))
}

const COOK_UNAVAILABLE = 'This cook is unavailable or needs review.'

type LoadedCook = ReadyRecipe & {
  session: CookingSession
  sessionRow: NonNullable<ReadyRecipe['sessionRow']>
}

/** Doesn't check whether the recipe has changed, because a cooking session keeps the version it began with. */
async function loadCook(
  store: RecipeStore,
  recipeId: ThingId,
  sessionId: string,
): Promise<LoadedCook> {
  const loaded = await loadRecipeReader(store, { recipeId, sessionId })
  const { session, sessionRow } = loaded
  if (!session || !sessionRow) throw new RecipeRuleError(COOK_UNAVAILABLE)
  if (loaded.status === 'ready') return { ...loaded, session, sessionRow }
  throw new RecipeRuleError('The saved recipe version is unavailable.')
}

async function writeSession(
  store: RecipeStore,
  { sessionRow }: LoadedCook,
  content: CookingSession,
): Promise<number> {
  const { id, recipeId, revision: expectedRevision } = sessionRow
  await store.writeRecord(recipeId, { id, expectedRevision, content })
  return expectedRevision + 1
}

function sessionAfter(cook: LoadedCook, action: CookAction): CookingSession {
  const { base, personalChanges } = cookedVersion(cook)
  const next = afterAction({ ...cook.session, personalChanges }, base, action)
  return { ...next, personalChanges: cook.session.personalChanges }
}

function afterAction(
  session: CookingSession,
  base: RecipeVersion,
  action: CookAction,
): CookingSession {
  switch (action.type) {
    case 'move':
      return moveRecipeCook(session, base, action.stepId)
    case 'check': {
      const { stepId, useId: ingredientUseId, checked } = action
      return checkRecipeUse(session, base, { stepId, ingredientUseId, checked })
    }
    case 'change':
      return changeRecipeCook(session, base, action.change)
    case 'restart':
      return restartRecipeCook(session, base)
  }
}

function newSession(
  loaded: ReadyRecipe,
  { selection, sessionChanges = [] }: CookInput,
): CookingSession {
  const { base, personalChanges } = cookedVersion(loaded)
  const changes = changesOf(loaded)
  const applied = [...personalChanges.map(({ content }) => content), ...sessionChanges]
  const { ingredients } = composeRecipe(base, applied)
  return {
    ...startRecipeCook({
      base,
      personalChanges,
      sessionChanges,
      selection: withValidFinishedWeight(selection, changes, sessionChanges),
    }),
    personalChanges: changes,
    foodSnapshots: cookFoods(loaded, ingredients, sessionChanges),
  }
}

/**
 * The version to cook, and the person's changes to apply to it. A repaired version gets no changes,
 * because it already includes them.
 */
function cookedVersion(loaded: ReadyRecipe): {
  base: RecipeVersion
  personalChanges: SavedChange[]
} {
  const { id: versionId, original: base, state } = loaded
  const personalChanges = changesOf(loaded)
  const repairs = liveRecordsOf(state.records, 'recipe_repair').map(({ content }) => content)
  const repair = matchingRecipeRepair({ versionId, base, personalChanges }, repairs)
  return repair ? { base: repair.result, personalChanges: [] } : { base, personalChanges }
}

/**
 * Also saves `selection` if the recipe has none yet. The cooking session is written separately, so
 * that it isn't lost if the server refuses the selection.
 */
async function loadForCooking(
  store: RecipeStore,
  recipeId: ThingId,
  { selection, ...seen }: CookInput,
): Promise<ReadyRecipe> {
  const loaded = await loadRecipeReader(store, { recipeId })
  expectSeen(loaded, selection.sourceRevisionId, seen)
  if (!loaded.selectionRow && !hasRefusedChanges(loaded.state)) {
    await store.writeRecord(recipeId, selectionWrite(null, selection))
  }
  return loaded
}
