import { isSameValue } from '../../values/isSameValue'
import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import type {
  IngredientLine,
  NutritionEvidence,
  RecipeVersion,
  SavedChange,
} from '../records/recordContents'
import { withSavedChanges } from '../records/savedChanges'
import { measuresBeside } from '../shown/preferWrittenMeasure'

type ChangedVersion = {
  versionId: string
  original: RecipeVersion
  /** Oldest first. */
  personalChanges: readonly SavedChange[]
}

type EvidenceRecord = { id: string; content: NutritionEvidence }

type SavedFood<Saved> = {
  record: Saved
  /** Adapted to the current amount and changes of the ingredient. */
  content: NutritionEvidence
  /** "carried": saved for an earlier state of the same ingredient. */
  state: 'current' | 'carried'
}

/** Null if the saved food no longer applies, or if two devices have saved different foods. */
export function savedFoodFor<Saved extends EvidenceRecord>(
  ingredient: IngredientLine,
  records: readonly Saved[],
  version: ChangedVersion,
): SavedFood<Saved> | null {
  const { versionId, original, personalChanges } = version
  const ofIngredient = records.filter(
    ({ content }) =>
      ingredient.id !== null &&
      content.ingredientId === ingredient.id &&
      content.sourceRevisionId === versionId,
  )
  const itsChanges = changesOfIngredient(personalChanges, ingredient.id)
  const currentState = {
    amount: ingredient.amount,
    personalChanges: itsChanges,
    sessionChanges: [],
  }
  const current = ofIngredient.filter(({ content }) => isSameValue(stateOf(content), currentState))
  if (current.length > 0) {
    const record = firstIfAllAgree(current)
    return record && { record, content: record.content, state: 'current' }
  }
  const record = firstIfAllAgree(
    ofIngredient.filter(({ content }) => canCarryRecipeFoodEvidence(original, content, ingredient)),
  )
  if (!record) return null
  const { amount } = ingredient
  const content = { ...record.content, amount, personalChanges: itsChanges }
  return { record, content, state: 'carried' }
}

/**
 * The changes to save with the ingredient's food. Saving all changes of the recipe with each food would make some
 * recipes too large to send.
 */
export function changesOfIngredient(
  changes: readonly SavedChange[],
  ingredientId: string | null,
): SavedChange[] {
  return changes.filter(
    ({ content }) =>
      content.kind === 'legacy_change' ||
      (content.target.type === 'ingredient' && content.target.id === ingredientId),
  )
}

function stateOf({ amount, personalChanges, sessionChanges }: NutritionEvidence) {
  return { amount, personalChanges, sessionChanges }
}

function firstIfAllAgree<Saved extends EvidenceRecord>(records: readonly Saved[]): Saved | null {
  const [first] = records
  const answerOf = ({ content: { food, included } }: Saved) => ({ food, included })
  if (!first) return null
  return records.every((other) => isSameValue(answerOf(other), answerOf(first))) ? first : null
}

/** A food still applies after the ingredient's amount has changed, but not after its name has. */
function canCarryRecipeFoodEvidence(
  original: RecipeVersion,
  evidence: NutritionEvidence,
  ingredient: IngredientLine,
): boolean {
  if (evidence.sessionChanges.length > 0) return false
  const before = withSavedChanges(original, evidence.personalChanges)
  const earlier = before.ingredients.find(({ id }) => id === ingredient.id)
  return (
    earlier !== undefined &&
    isSameValue(earlier.amount, evidence.amount) &&
    isSameFood(earlier, ingredient)
  )
}

/** Whether two states of an ingredient have the same name. Their amounts may differ. */
export function isSameFood(before: IngredientLine, after: IngredientLine): boolean {
  return nameOf(before) === nameOf(after)
}

/**
 * The ingredient's name without a weight: "flour" for "flour (125 g)". Changing the amount removes this weight from the
 * text, but the food is still the same.
 */
function nameOf({ text, amount }: IngredientLine): string {
  const { name } = recipeIngredientPresentation({ text, amount, formatted: amount.text })
  return measuresBeside(name).name
}

/** Whether matching again could find a better food than the automatic match. */
export function recipeFoodCanImprove({ food, foodOrigin }: NutritionEvidence): boolean {
  if (foodOrigin !== 'automatic') return false
  if (food.type === 'unknown') return true
  // Without the food's own record, it isn't known whether values are missing.
  if (food.type !== 'usda' || food.record?.id !== food.fdcId) return false
  if (food.matchingPortion?.chosenBy === 'person') return false
  const { calories, protein, carbs, fat } = food.record.per100g
  return [calories, protein, carbs, fat].some((figure) => typeof figure !== 'number' || figure < 0)
}
