import { storedInstant } from '../../dates/isoInstant'
import { type ComposedRecipe, composeRecipe } from './composeRecipe'
import { withValidFinishedWeight } from './recipeCookingVersion'
import { RecipeRuleError } from './recipeRuleError'
import { expectBatchOf } from './recipeServings'
import type {
  CookingSession,
  Occurrence,
  PersonalChange,
  RecipeSelection,
  RecipeVersion,
  SavedChange,
} from './recordContents'

// `base` is the recipe version that is cooked. In older libraries, it may already include the
// person's changes. Callers then leave `personalChanges` empty.

type CookToStart = {
  base: RecipeVersion
  selection: RecipeSelection
  personalChanges: readonly SavedChange[]
  sessionChanges?: readonly PersonalChange[]
}

export function startRecipeCook(cook: CookToStart): CookingSession {
  const { base, selection, sessionChanges = [] } = cook
  const { sourceRevisionId, cookingServings, batchScale, portion, finishedWeight } = selection
  if (sessionChanges.some((change) => change.sourceRevisionId !== sourceRevisionId)) {
    throw new RecipeRuleError('Change belongs to a different recipe version.')
  }
  const session: CookingSession = {
    kind: 'cooking_session',
    sourceRevisionId,
    personalChanges: cook.personalChanges.filter(
      ({ content }) => content.sourceRevisionId === sourceRevisionId,
    ),
    sessionChanges: [...sessionChanges],
    sessionChangesRevision: sessionChanges.length > 0 ? 1 : 0,
    cookingServings,
    batchScale,
    portion,
    finishedWeight: sessionChanges.length > 0 ? null : finishedWeight,
    currentStepId: null,
    checkedUses: [],
    finishedAt: null,
    foodSnapshots: [],
  }
  return { ...session, currentStepId: firstStepOf(cookedRecipe(session, base)) }
}

/** Changes the recipe for this cooking session only. */
export function changeRecipeCook(
  session: CookingSession,
  base: RecipeVersion,
  change: PersonalChange,
): CookingSession {
  const isOfVersion = change.sourceRevisionId === session.sourceRevisionId
  if (session.finishedAt !== null || !isOfVersion) {
    throw new RecipeRuleError('This change cannot be applied to the cook.')
  }
  const changed = { ...session, sessionChanges: [...session.sessionChanges, change] }
  const recipe = cookedRecipe(changed, base)
  const stepExists = recipe.steps.some(({ id }) => id === session.currentStepId)
  return {
    ...changed,
    sessionChangesRevision: session.sessionChangesRevision + 1,
    currentStepId: stepExists ? session.currentStepId : firstStepOf(recipe),
    checkedUses: session.checkedUses.filter((use) => hasUse(recipe, use)),
    finishedWeight: null,
  }
}

/** Keeps the changes made in this session. */
export function restartRecipeCook(session: CookingSession, base: RecipeVersion): CookingSession {
  if (session.finishedAt !== null) {
    throw new RecipeRuleError('Start a new session after finishing.')
  }
  return { ...session, currentStepId: firstStepOf(cookedRecipe(session, base)), checkedUses: [] }
}

export function changeRecipeCookBatch(
  session: CookingSession,
  recipe: Pick<ComposedRecipe, 'yield'>,
  selection: RecipeSelection,
): CookingSession {
  const isOfVersion = selection.sourceRevisionId === session.sourceRevisionId
  if (session.finishedAt !== null || !isOfVersion) {
    throw new RecipeRuleError('This batch cannot be applied to the cook.')
  }
  expectBatchOf(selection, recipe.yield)
  const { cookingServings, batchScale, portion } = selection
  const { finishedWeight } = withValidFinishedWeight(selection, session.personalChanges)
  return {
    ...session,
    cookingServings,
    batchScale,
    portion,
    finishedWeight: session.sessionChanges.length > 0 ? null : finishedWeight,
  }
}

export function moveRecipeCook(
  session: CookingSession,
  base: RecipeVersion,
  stepId: string,
): CookingSession {
  const stepExists = cookedRecipe(session, base).steps.some(({ id }) => id === stepId)
  if (!stepExists) throw new RecipeRuleError('Step not found.')
  return { ...session, currentStepId: stepId }
}

export function checkRecipeUse(
  session: CookingSession,
  base: RecipeVersion,
  { checked, ...use }: CookingSession['checkedUses'][number] & { checked: boolean },
): CookingSession {
  if (!hasUse(cookedRecipe(session, base), use)) {
    throw new RecipeRuleError('Ingredient use not found.')
  }
  const { stepId, ingredientUseId } = use
  const others = session.checkedUses.filter(
    (other) => other.stepId !== stepId || other.ingredientUseId !== ingredientUseId,
  )
  return { ...session, checkedUses: checked ? [...others, { stepId, ingredientUseId }] : others }
}

export function finishRecipeCook(
  session: CookingSession,
  made: { sessionId: string; occurredAt: string; note: string | null },
): { session: CookingSession; occurrence: Occurrence } {
  if (storedInstant(made.occurredAt) === null) {
    throw new RecipeRuleError('A cook, occurrence and date are required.')
  }
  const { sourceRevisionId, personalChanges, sessionChanges, cookingServings, batchScale } = session
  const finishedAt = session.finishedAt ?? made.occurredAt
  return {
    session: { ...session, finishedAt },
    occurrence: {
      kind: 'occurrence',
      sourceRevisionId,
      personalChanges,
      sessionChanges,
      cookingServings,
      batchScale,
      sessionId: made.sessionId,
      occurredAt: finishedAt,
      note: made.note,
    },
  }
}

function cookedRecipe(session: CookingSession, base: RecipeVersion): ComposedRecipe {
  const changes = session.personalChanges.map(({ content }) => content)
  return composeRecipe(base, [...changes, ...session.sessionChanges])
}

function firstStepOf({ steps }: ComposedRecipe): string | null {
  return steps[0]?.id ?? null
}

function hasUse(
  { steps }: ComposedRecipe,
  { stepId, ingredientUseId }: CookingSession['checkedUses'][number],
): boolean {
  const step = steps.find(({ id }) => id === stepId)
  return step?.ingredientUses?.some(({ id }) => id === ingredientUseId) ?? false
}
