import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { MealType } from '@fendles/core/recipes/recipeTerms'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { cutText } from '@fendles/core/values/cutText'
import { removeInvisible } from '../../links/removeInvisible'
import { removeStepNumbers } from './splitSteps'

/** A recipe as found in its source, before `readVersion` parses its lines. */
export type FoundRecipe = {
  title: string | null
  /** Such as "4 to 6 servings". */
  servings: string | null
  ingredients: FoundIngredient[]
  steps: string[]
  equipment: string[]
  notes: string[]
  prepMinutes: number | null
  cookMinutes: number | null
  totalMinutes: number | null
  cuisine: string | null
  mealType: MealType | null
  dietary: string[]
  /** Per serving. */
  nutrition: { nutrient: string; value: number }[]
  /** Whether parts of the recipe are missing, or seem to be. */
  isCut: boolean
}

/** `group` is the part of the dish that the ingredient belongs to, such as "Sauce". */
export type FoundIngredient = {
  text: string
  group: string | null
  /** The parsed ingredient, only for recipes typed by hand: their `text` may lack the amount. */
  read?: Omit<IngredientLine, 'id'>
}

export const MAX_RECIPES = 100

// More than any recipe needs. Web pages can be endless, and every device gets the whole recipe.
const MAX_INGREDIENTS = 200
const MAX_STEPS = 150
/** Limits each of these lists: tools, notes, diets and nutrients. */
const MAX_OTHERS = 30
const MAX_LINE_LENGTH = 400
const MAX_STEP_LENGTH = 2500
/** For all steps together, because parsing them takes time. */
const MAX_STEPS_LENGTH = 30_000
const MAX_MINUTES = 100 * 24 * 60

export const EMPTY_RECIPE: FoundRecipe = {
  title: null,
  servings: null,
  ingredients: [],
  steps: [],
  equipment: [],
  notes: [],
  prepMinutes: null,
  cookMinutes: null,
  totalMinutes: null,
  cuisine: null,
  mealType: null,
  dietary: [],
  nutrition: [],
  isCut: false,
}

/** Shortens whatever is too long. Null if there are neither ingredients nor steps. */
export function limitRecipe(said: Partial<FoundRecipe>): FoundRecipe | null {
  const recipe = limitFacts(said)
  return hasLines(recipe) ? recipe : null
}

/** False if a page states only the title and the times of a dish. */
export const hasLines = ({ ingredients, steps }: Record<'ingredients' | 'steps', unknown[]>) =>
  ingredients.length > 0 || steps.length > 0

/** Like `limitRecipe`, but keeps recipes that have only a title and times. */
export function limitFacts(said: Partial<FoundRecipe>): FoundRecipe {
  const found = { ...EMPTY_RECIPE, ...said }
  const ingredients = found.ingredients
    .slice(0, MAX_INGREDIENTS + 1)
    .map(({ text, group }) => ({
      text: line(text).replace(/,$/, ''),
      group: line(group ?? '') || null,
    }))
    .filter(({ text }) => text !== '')
  const allSteps = lines(removeStepNumbers(found.steps.slice(0, MAX_STEPS + 1)), MAX_STEP_LENGTH)
  const steps = takeWithinLimit(allSteps).slice(0, MAX_STEPS)
  return {
    ...found,
    title: line(found.title ?? '') || null,
    servings: line(found.servings ?? '') || null,
    ingredients: ingredients.slice(0, MAX_INGREDIENTS),
    steps,
    equipment: lines(found.equipment.slice(0, MAX_OTHERS), MAX_LINE_LENGTH),
    notes: lines(found.notes.slice(0, MAX_OTHERS), MAX_STEP_LENGTH),
    prepMinutes: minutes(found.prepMinutes),
    cookMinutes: minutes(found.cookMinutes),
    totalMinutes: minutes(found.totalMinutes) ?? minutes(prepAndCookMinutes(found)),
    cuisine: line(found.cuisine ?? '') || null,
    dietary: found.dietary.slice(0, MAX_OTHERS),
    nutrition: found.nutrition.slice(0, MAX_OTHERS),
    isCut: found.isCut || ingredients.length > MAX_INGREDIENTS || steps.length < allSteps.length,
  }
}

function takeWithinLimit(texts: readonly string[]): string[] {
  let room = MAX_STEPS_LENGTH
  const end = texts.findIndex((text) => {
    room -= text.length
    return room < 0
  })
  return end === -1 ? [...texts] : texts.slice(0, end)
}

function prepAndCookMinutes({ prepMinutes, cookMinutes }: FoundRecipe): number | null {
  return prepMinutes !== null && cookMinutes !== null ? prepMinutes + cookMinutes : null
}

function minutes(count: number | null): number | null {
  return count !== null && count >= 1 && count <= MAX_MINUTES ? Math.round(count) : null
}

const line = (text: string) =>
  cutText(removeInvisible(cutText(text, 2 * MAX_LINE_LENGTH)), MAX_LINE_LENGTH)

function lines(texts: readonly string[], longest: number): string[] {
  return texts
    .map((text) =>
      collapseWhitespace(cutText(removeInvisible(cutText(text, 2 * longest)), longest)),
    )
    .filter(Boolean)
}
