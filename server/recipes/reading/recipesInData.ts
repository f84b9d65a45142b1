import { MEAL_TYPES, type MealType } from '@fendles/core/recipes/recipeTerms'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import { type DataObject, isOfType } from '../../links/structuredData'
import { minutesOf, textOf } from '../../things/pageValues'
import { type FoundRecipe, limitFacts, MAX_RECIPES } from './foundRecipe'
import { groupIngredients } from './groupIngredients'
import { hasTemperatureOrTime } from './kitchenWords'
import { mergeSameDishes } from './mergeSameDishes'
import { minutesIn } from './minutesIn'
import { joinStepNames, removeStepNumber, splitSteps } from './splitSteps'

/** Enough for sections with steps that contain directions. Only malicious pages nest deeper. */
const MAX_DEPTH = 10
const MAX_LINES = 1000
const MAX_TEXT_LENGTH = 20_000

/** Includes recipes without ingredients and steps. */
export function recipesInData(data: readonly DataObject[]): FoundRecipe[] {
  const objects = data.filter((one) => isOfType(one, /^Recipe$/)).slice(0, MAX_RECIPES)
  return mergeSameDishes(objects.map((object) => limitFacts(recipeOf(object))))
}

function recipeOf(recipe: DataObject): Partial<FoundRecipe> {
  const title = textOf(recipe.name ?? recipe.headline) ?? null
  const ingredients = firstIn([recipe.recipeIngredient, recipe.ingredients, recipe.supply]).map(
    // Adds the missing space to "1Onion".
    (text) => text.replace(/^(\d+)(?=\p{Lu}\p{Ll}{2})/u, '$1 '),
  )
  const steps = stepsIn(firstIn([recipe.recipeInstructions, recipe.step]))
  return {
    title,
    servings: servingsIn(recipe.recipeYield ?? recipe.yield),
    ingredients: groupIngredients(ingredients, { title, steps }),
    steps,
    equipment: linesIn(recipe.tool),
    prepMinutes: timeIn(recipe.prepTime),
    cookMinutes: timeIn(recipe.cookTime),
    totalMinutes: timeIn(recipe.totalTime),
    cuisine: textOf(recipe.recipeCuisine) ?? null,
    mealType: mealTypeIn(linesIn(recipe.recipeCategory)),
    dietary: linesIn(recipe.suitableForDiet).map((diet) => diet.replace(/^.*\//, '')),
    nutrition: nutritionIn(recipe.nutrition),
  }
}

/** Ignores times of up to a minute, because some pages say 30 seconds when they mean 30 minutes. */
function timeIn(time: unknown): number | null {
  const minutes = minutesOf(time) ?? minutesIn(textOf(time) ?? '')[0]?.minutes ?? 0
  return minutes > 1 ? minutes : null
}

/**
 * Returns the first list that isn't empty, because some pages have an empty list under the newer
 * property name.
 */
const firstIn = (lists: readonly unknown[]) =>
  lists.map((list) => linesIn(list)).find((lines) => lines.length > 0) ?? []

function stepsIn(lines: readonly string[]): string[] {
  const all = lines.length === 1 ? lines.flatMap(splitSteps) : lines
  return joinStepNames(all.flatMap((step) => removeStepNumber(step) ?? []))
}

/** Collects the lines of a text, or of the texts in a nested list. */
function linesIn(value: unknown, depth = 0): string[] {
  if (depth > MAX_DEPTH) return []
  if (Array.isArray(value)) {
    return value
      .slice(0, MAX_LINES)
      .flatMap((part) => linesIn(part, depth + 1))
      .slice(0, MAX_LINES)
  }
  if (isRecord(value)) {
    const {
      ItemListElement,
      itemListElement: parts = ItemListElement,
      text,
      description,
      name,
    } = value
    // Skips the name of a step that has a text, because it just summarizes the text. Keeps the name
    // of a section if it contains a temperature or a time, such as "Preheat the oven to 180 °C".
    if (!parts || text) return linesIn(text || description || name, depth + 1)
    return linesIn(hasTemperatureOrTime(textOf(name) ?? '') ? [name, parts] : parts, depth + 1)
  }
  if (typeof value !== 'string') return []
  const whole = cutText(value, MAX_TEXT_LENGTH)
  // Some pages wrap the lines of each step, even within a sentence. If all steps are one text, each line is a step.
  const text = depth > 0 ? whole.replace(/\n(?=\s?\p{Ll})/gu, ' ') : whole
  return (
    text
      // Some pages escape their HTML tags, even twice.
      .replace(/&(?:amp;)?lt;/gi, '<')
      .replace(/&(?:amp;)?gt;/gi, '>')
      .replace(/<\/(?:p|li|div|h\d)>|<br\s*\/?>/gi, '\n')
      .split('\n', MAX_LINES)
      .flatMap((line) => textOf(line, MAX_TEXT_LENGTH) ?? [])
      // Rounds "0.3333333333333333 cup".
      .map((line) =>
        line.replace(/\b\d+\.\d{4,}/g, (number) => `${Math.round(Number(number) * 1000) / 1000}`),
      )
      // Many pages write "2 cups water ((470 ml))".
      .map((line) => line.replace(/\((\([^()]*\))\)/g, '$1'))
      // Drops lines without letters or digits, left by faulty page templates.
      .filter((line) => /[\p{L}\d]/u.test(line))
  )
}

/** Prefers "12 muffins" to "12". */
function servingsIn(value: unknown): string | null {
  const partsOf = (one: unknown) => (isRecord(one) ? [one.value, one.unitText] : [one])
  const texts = [value]
    .flat()
    .map((one) =>
      partsOf(one)
        .flatMap((part) => textOf(part) ?? [])
        .join(' '),
    )
    .filter(Boolean)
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
