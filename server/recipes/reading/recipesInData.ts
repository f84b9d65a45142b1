import { MEAL_TYPES, type MealType } from '@fendles/core/recipes/recipeTerms'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import { type DataObject, isOfType } from '../../links/structuredData'
import { minutesOf, textOf } from '../../things/pageValues'
import { type FoundRecipe, MOST_RECIPES, recipeThatFits } from './foundRecipe'

/** Lists within lists, as sections of steps are. Pages with more want to do harm. */
const DEEPEST = 5
const MOST_LINES = 1000
const LONGEST_TEXT = 20_000

/** The recipes among the schema.org objects of a page. */
export function recipesInData(data: readonly DataObject[]): FoundRecipe[] {
  return data
    .filter((object) => isOfType(object, /^Recipe$/))
    .slice(0, MOST_RECIPES)
    .flatMap((object) => recipeThatFits(recipeOf(object)) ?? [])
}

function recipeOf(recipe: DataObject): Partial<FoundRecipe> {
  const ingredients = linesIn(recipe.recipeIngredient ?? recipe.ingredients ?? recipe.supply)
  return {
    title: textOf(recipe.name ?? recipe.headline) ?? null,
    servings: servingsIn(recipe.recipeYield ?? recipe.yield),
    ingredients: ingredients.map((text) => ({ text, group: null })),
    steps: linesIn(recipe.recipeInstructions ?? recipe.step),
    equipment: linesIn(recipe.tool),
    prepMinutes: minutesOf(recipe.prepTime) ?? null,
    cookMinutes: minutesOf(recipe.cookTime) ?? null,
    totalMinutes: minutesOf(recipe.totalTime) ?? null,
    cuisine: textOf(recipe.recipeCuisine) ?? null,
    mealType: mealTypeIn(linesIn(recipe.recipeCategory)),
    dietary: linesIn(recipe.suitableForDiet).map((diet) => diet.replace(/^.*\//, '')),
    nutrition: nutritionIn(recipe.nutrition),
  }
}

/** The texts of a list, of its sections and steps, or of one long text that has them in lines. */
function linesIn(value: unknown, depth = 0): string[] {
  if (depth > DEEPEST) return []
  if (Array.isArray(value)) {
    return value
      .slice(0, MOST_LINES)
      .flatMap((part) => linesIn(part, depth + 1))
      .slice(0, MOST_LINES)
  }
  if (isRecord(value)) {
    const { itemListElement: parts, text, name } = value
    // The name of a step only says its text in short.
    return parts && !text ? linesIn(parts, depth + 1) : linesIn(text ?? name, depth + 1)
  }
  if (typeof value !== 'string') return []
  return cutText(value, LONGEST_TEXT)
    .replace(/<\/(?:p|li|div|h\d)>|<br\s*\/?>/gi, '\n')
    .replace(/&frac(\d)(\d);/g, ' $1/$2')
    .split('\n', MOST_LINES)
    .flatMap((line) => textOf(line, LONGEST_TEXT) ?? [])
}

/** Of "12" and "12 muffins" the second says more. */
function servingsIn(value: unknown): string | null {
  const texts = [value].flat().flatMap((one) => textOf(one) ?? [])
  return texts.find((text) => /\p{L}/u.test(text)) ?? texts[0] ?? null
}

const OTHER_NAMES: Record<string, MealType> = {
  brunch: 'breakfast',
  main: 'dinner',
  supper: 'dinner',
  salad: 'side',
  starter: 'side',
  appetizer: 'side',
  cake: 'dessert',
  baking: 'dessert',
  beverage: 'drink',
  cocktail: 'drink',
}

function mealTypeIn(categories: readonly string[]): MealType | null {
  const words = categories.join(' ').toLowerCase()
  const has = (name: string) => new RegExp(`\\b${name}s?\\b`).test(words)
  const [, type = null] = Object.entries(OTHER_NAMES).find(([name]) => has(name)) ?? []
  return MEAL_TYPES.find(has) ?? type
}

const NUTRIENTS = {
  calories: 'calories',
  proteinContent: 'protein',
  carbohydrateContent: 'carbs',
  fatContent: 'fat',
}

function nutritionIn(nutrition: unknown): FoundRecipe['nutrition'] {
  if (!isRecord(nutrition)) return []
  return Object.entries(NUTRIENTS).flatMap(([name, nutrient]) => {
    const value = Number.parseFloat((textOf(nutrition[name]) ?? '').replace(',', '.'))
    return value >= 0 && value < 10_000 ? { nutrient, value } : []
  })
}
