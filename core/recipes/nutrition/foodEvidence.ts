import { recipeIngredientPresentation } from '../amounts/recipeIngredientPresentation'
import { composeRecipe } from '../records/composeRecipe'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type {
  IngredientLine,
  NutritionEvidence,
  PersonalChange,
  RecipeVersion,
  SavedChange,
} from '../records/recordContents'

/** A version with what is changed in it, as foods are chosen for it. */
type ReadingOfFoods = {
  versionId: string
  /** As it was read, without any change. */
  original: RecipeVersion
  /** Those of this version, oldest first. */
  personalChanges: readonly SavedChange[]
  /** Those of one cook. */
  sessionChanges?: readonly PersonalChange[]
}

type EvidenceRecord = { id: string; content: NutritionEvidence }

type SavedFood<Saved> = {
  record: Saved
  /** As of now: a food that was carried says so of the present amount. */
  content: NutritionEvidence
  /** "carried": it was saved for another amount of the same ingredient. */
  state: 'current' | 'carried'
}

/**
 * The food that an ingredient is, as far as that still holds. Null as well where two records, made on
 * two devices, say different things.
 */
export function savedFoodFor<Saved extends EvidenceRecord>(
  ingredient: IngredientLine,
  records: readonly Saved[],
  reading: ReadingOfFoods,
): SavedFood<Saved> | null {
  const { versionId, original, personalChanges, sessionChanges = [] } = reading
  const own = records.filter(
    ({ content }) =>
      ingredient.id !== null &&
      content.ingredientId === ingredient.id &&
      content.sourceRevisionId === versionId,
  )
  const itsChanges = changesOfIngredient(personalChanges, ingredient.id)
  const now = { amount: ingredient.amount, personalChanges: itsChanges, sessionChanges }
  const current = own.filter(({ content }) => recipeValuesEqual(stateOf(content), now))
  if (current.length > 0) {
    const record = agreed(current)
    return record && { record, content: record.content, state: 'current' }
  }
  if (sessionChanges.length > 0) return null
  const record = agreed(
    own.filter(({ content }) => canCarryRecipeFoodEvidence(original, content, ingredient)),
  )
  if (!record) return null
  const { amount } = ingredient
  const content = { ...record.content, amount, personalChanges: itsChanges }
  return { record, content, state: 'carried' }
}

/**
 * The changes that say what an ingredient is. With those of all other lines in each of its foods, a recipe
 * that somebody typed in would be too much to send.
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

function agreed<Saved extends EvidenceRecord>(records: readonly Saved[]): Saved | null {
  const [first] = records
  const says = ({ content: { food, included } }: Saved) => ({ food, included })
  if (!first) return null
  return records.every((other) => recipeValuesEqual(says(other), says(first))) ? first : null
}

/** Another amount leaves the food what it is; another name doesn't. */
function canCarryRecipeFoodEvidence(
  original: RecipeVersion,
  evidence: NutritionEvidence,
  ingredient: IngredientLine,
): boolean {
  if (evidence.sessionChanges.length > 0) return false
  const changes = evidence.personalChanges.map(({ content }) => content)
  const then = composeRecipe(original, changes).ingredients.find(({ id }) => id === ingredient.id)
  return (
    then !== undefined &&
    recipeValuesEqual(then.amount, evidence.amount) &&
    nameOf(then) === nameOf(ingredient)
  )
}

function nameOf({ text, amount }: IngredientLine): string {
  return recipeIngredientPresentation({ text, amount, formatted: amount.text }).name
}

/** Whether another look at the foods may find a better one than was found by itself. */
export function recipeFoodCanImprove({ food, foodOrigin }: NutritionEvidence): boolean {
  if (foodOrigin !== 'automatic') return false
  if (food.type === 'unknown') return true
  if (food.type !== 'usda' || food.record?.id !== food.fdcId) return false
  if (food.matchingPortion?.chosenBy === 'person') return false
  const { calories, protein, carbs, fat } = food.record.per100g
  return [calories, protein, carbs, fat].some((figure) => typeof figure !== 'number' || figure < 0)
}
