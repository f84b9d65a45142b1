import { foldName } from '@fendles/core/ids/textFolding'
import { MEAL_TYPES, type MealType } from '@fendles/core/recipes/recipeTerms'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import { type DataObject, isOfType } from '../../links/structuredData'
import { minutesOf, textOf } from '../../things/pageValues'
import { type FoundIngredient, type FoundRecipe, MOST_RECIPES, recipeThatFits } from './foundRecipe'
import { splitSteps, withoutNumber } from './splitSteps'

/** Lists within lists, as sections of steps are. Pages with more want to do harm. */
const DEEPEST = 5
const MOST_LINES = 1000
const LONGEST_TEXT = 20_000

/** The recipes among the schema.org objects of a page. */
export function recipesInData(data: readonly DataObject[]): FoundRecipe[] {
  const found: FoundRecipe[] = []
  for (const object of data.filter((one) => isOfType(one, /^Recipe$/)).slice(0, MOST_RECIPES)) {
    const recipe = recipeThatFits(recipeOf(object))
    // Many pages have theirs in two forms, of which one says less.
    const same = recipe ? found.findIndex((one) => isSameDish(one, recipe)) : -1
    const other = found[same]
    if (recipe && other) found[same] = fullerOf(other, recipe)
    else if (recipe) found.push(recipe)
  }
  return found
}

function isSameDish(a: FoundRecipe, b: FoundRecipe): boolean {
  if (foldName(a.title ?? '') !== foldName(b.title ?? '')) return false
  const known = new Set(a.ingredients.map(({ text }) => foldName(text)))
  const isShared = b.ingredients.some(({ text }) => known.has(foldName(text)))
  return isShared || a.ingredients.length === 0 || b.ingredients.length === 0
}

/** All that either says; of two lists the longer one. */
function fullerOf(a: FoundRecipe, b: FoundRecipe): FoundRecipe {
  const longer = <Part>(one: Part[], other: Part[]) => (other.length > one.length ? other : one)
  return {
    title: a.title,
    servings: a.servings ?? b.servings,
    ingredients: longer(a.ingredients, b.ingredients),
    steps: longer(a.steps, b.steps),
    equipment: longer(a.equipment, b.equipment),
    notes: longer(a.notes, b.notes),
    prepMinutes: a.prepMinutes ?? b.prepMinutes,
    cookMinutes: a.cookMinutes ?? b.cookMinutes,
    totalMinutes: a.totalMinutes ?? b.totalMinutes,
    cuisine: a.cuisine ?? b.cuisine,
    mealType: a.mealType ?? b.mealType,
    dietary: longer(a.dietary, b.dietary),
    nutrition: longer(a.nutrition, b.nutrition),
    isCut: a.isCut || b.isCut,
  }
}

function recipeOf(recipe: DataObject): Partial<FoundRecipe> {
  const ingredients = linesIn(recipe.recipeIngredient ?? recipe.ingredients ?? recipe.supply)
  return {
    title: textOf(recipe.name ?? recipe.headline) ?? null,
    servings: servingsIn(recipe.recipeYield ?? recipe.yield),
    ingredients: inGroups(ingredients),
    steps: stepsIn(linesIn(recipe.recipeInstructions ?? recipe.step)),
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

function stepsIn(lines: readonly string[]): string[] {
  const steps = lines.length === 1 ? lines.flatMap(splitSteps) : lines
  return steps.flatMap((step) => withoutNumber(step) ?? [])
}

const HAS_AMOUNT = /^[^\p{L}\d]*[\d\p{No}]/u

/** "For the sauce:" among the ingredients names those that follow. */
function inGroups(lines: readonly string[]): FoundIngredient[] {
  const [only = ''] = lines
  const all = lines.length === 1 ? only.split(/[,;]\s+(?=[\d\p{No}])/u) : lines
  const isLoud = (text: string) => /\p{Lu}{3}/u.test(text) && text === text.toUpperCase()
  const isQuiet = all.some((text) => !isLoud(text))
  let group: string | null = null
  return all.flatMap((text) => {
    const isName =
      !HAS_AMOUNT.test(text) &&
      (/^#|:$|^for the \S+(?: \S+)?$/i.test(text) || (isQuiet && isLoud(text)))
    if (!isName) return { text, group }
    group = text.replace(/^#+\s*|:$/g, '').replace(/^for the\s+/i, '')
    return []
  })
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
  return (
    cutText(value, LONGEST_TEXT)
      .replace(/<\/(?:p|li|div|h\d)>|<br\s*\/?>/gi, '\n')
      .replace(/&frac(\d)(\d);/g, ' $1/$2')
      .split('\n', MOST_LINES)
      .flatMap((line) => textOf(line, LONGEST_TEXT) ?? [])
      // Scraps of a program that went wrong.
      .filter((line) => /[\p{L}\d]/u.test(line))
  )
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
