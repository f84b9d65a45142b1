import { composeRecipe } from '../records/composeRecipe'
import { liveRecordsOf } from '../records/liveRecords'
import { withValidFinishedWeight } from '../records/recipeCookingVersion'
import type { CookingSession } from '../records/recordContents'
import { withSavedChanges } from '../records/savedChanges'
import { pageSelection, pageServings } from '../shown/pageServings'
import { cookFoods } from './cookFoods'
import { changesOf } from './guardedChange'
import { loadedRecipe, type ReadyRecipe } from './loadRecipe'
import type { StateRecord, StoredRecipe } from './recipeStore'

/** A recipe with the changes made for a cooking session. */
export type CookedRecipe = ReadyRecipe & { session: CookingSession; sessionRow: StateRecord }

/**
 * Only the current step, the ticks and the changes made for a session belong to it. Everything else is the recipe as it
 * is now, so corrections also reach a session that has begun. Null if the session or the recipe can't be shown.
 */
export function cookedRecipe(stored: StoredRecipe, sessionId: string): CookedRecipe | null {
  const recipe = loadedRecipe(stored)
  const sessions = liveRecordsOf(stored.state.records, 'cooking_session')
  const sessionRow = sessions.find(({ id }) => id === sessionId)
  if (recipe.status !== 'ready' || !sessionRow) return null
  const { content } = sessionRow
  const { ingredients, steps } = recipe.recipe
  const changes = content.sessionChanges.filter(
    ({ target }) =>
      'id' in target && [...ingredients, ...steps].some((line) => line.id === target.id),
  )
  const session = {
    ...content,
    ...snapshotOf(recipe, content.sessionChanges),
    currentStepId: currentStepId(recipe, content),
  }
  return { ...recipe, recipe: composeRecipe(recipe.recipe, changes), session, sessionRow }
}

/** A new cooking session, at the first step. */
export function newSession(recipe: ReadyRecipe): CookingSession {
  return {
    kind: 'cooking_session',
    ...snapshotOf(recipe, []),
    sessionChanges: [],
    sessionChangesRevision: 0,
    currentStepId: recipe.recipe.steps[0]?.id ?? null,
    checkedUses: [],
    finishedAt: null,
    foodSnapshots: cookFoods(recipe),
  }
}

/** What a session stores about the recipe, as a record of what was made. */
function snapshotOf(recipe: ReadyRecipe, sessionChanges: CookingSession['sessionChanges']) {
  const personalChanges = changesOf(recipe)
  const { servings: cookingServings, scale: batchScale } = pageServings(recipe)
  const batch = { cookingServings, batchScale }
  const selection = { ...pageSelection(recipe), ...batch }
  const { portion, finishedWeight } = withValidFinishedWeight(
    selection,
    personalChanges,
    sessionChanges,
  )
  return { sourceRevisionId: recipe.id, personalChanges, ...batch, portion, finishedWeight }
}

/** If the step no longer exists, continues after the last step before it that does. */
function currentStepId({ recipe, versions }: ReadyRecipe, session: CookingSession): string | null {
  const { steps } = recipe
  const exists = (stepId: string | null) => steps.some(({ id }) => id === stepId)
  if (exists(session.currentStepId)) return session.currentStepId
  const version = versions.find(({ id }) => id === session.sourceRevisionId)
  const before = version ? withSavedChanges(version.content, session.personalChanges).steps : []
  const reached = before.findIndex(({ id }) => id === session.currentStepId)
  const last = before.slice(0, Math.max(0, reached)).findLast(({ id }) => exists(id))
  const next = steps.findIndex(({ id }) => id === last?.id) + 1
  return (steps[next] ?? steps.at(-1))?.id ?? null
}
