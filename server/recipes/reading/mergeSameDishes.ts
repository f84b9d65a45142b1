import { foldName } from '@fendles/core/ids/textFolding'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { createFoodFinder } from './createFoodFinder'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'

/** Two ingredient lists repeat each other only if they share at least this part of their foods. */
const MIN_SHARED_PART = 0.7
/**
 * Two lists with the same foods in the same order repeat each other if they are at least this long.
 * Shorter lists, such as those for dough and crumble, can match by chance.
 */
const MIN_FOODS_OF_DISH = 5
/**
 * If a page's schema.org data has fewer ingredients, they may be only the first ones of the recipe,
 * or tags such as "pasta".
 */
export const MIN_STATED_INGREDIENTS = 4
/** A page can repeat its ingredient list for each number of servings. */
const MAX_LISTS = 12

/** Many pages contain their recipe in two forms, one of them incomplete. */
export function mergeSameDishes(recipes: readonly FoundRecipe[]): FoundRecipe[] {
  const found: Dish[] = []
  for (const recipe of recipes) {
    const dish = { recipe, lines: recipe.ingredients.map((line) => normalizeLine(line).line) }
    const same = found.find((one) => isSameDish(one, dish))
    if (same) same.recipe = combineForms(same.recipe, recipe)
    else found.push(dish)
  }
  return found.map(({ recipe }) => recipe)
}

type Dish = { recipe: FoundRecipe; lines: string[] }

function isSameDish(a: Dish, b: Dish): boolean {
  const shared = sharedPart(a.lines, b.lines)
  // Exactly the same ingredients mean the same dish, even if the titles differ: one may be written
  // for search engines. Two kinds of muffins differ in at least one ingredient.
  if (shared === 1) return true
  if (foldName(a.recipe.title ?? '') !== foldName(b.recipe.title ?? '')) return false
  return shared > 0 || a.lines.length * b.lines.length === 0
}

/**
 * Whether the visible list has all ingredients of the page's schema.org data, and more. A much longer list doesn't
 * count: it probably repeats the foods for more servings, or includes products or the method.
 */
export function isFullerList(
  visible: readonly FoundIngredient[],
  stated: readonly FoundIngredient[],
): boolean {
  const extraLines = visible.length - stated.length
  const extraAmounts = countAmounts(visible) - countAmounts(stated)
  // Tools and buttons rarely have amounts.
  const areFoods = extraAmounts > 0 && 2 * extraAmounts >= extraLines
  const isOneList =
    stated.length > 0 && extraLines <= Math.max(stated.length, MIN_STATED_INGREDIENTS)
  if (!areFoods || !isOneList) return false
  const lines = new Set(visible.map((line) => normalizeLine(line).line))
  return stated.every((line) => lines.has(normalizeLine(line).line))
}

export function namesSameFoods(
  one: readonly FoundIngredient[],
  other: readonly FoundIngredient[],
): boolean {
  const [few = [], many = []] = [one, other].toSorted((a, b) => a.length - b.length)
  return 2 * createFoodFinder(few).countIn(many.map(({ text }) => text).join('\n')) >= few.length
}

export const countAmounts = (lines: readonly FoundIngredient[]) =>
  lines.filter(({ text }) => /[\d\p{No}]/u.test(text)).length

/**
 * Removes lists that repeat the first one in other units or for more servings. If there are none, looks for repeats
 * within each group.
 */
export function removeRepeatedLists(lines: FoundIngredient[]): FoundIngredient[] {
  const withoutRepeats = removeRepeats(lines)
  return withoutRepeats.length < lines.length
    ? withoutRepeats
    : splitByGroup(lines).flatMap(removeRepeats)
}

function removeRepeats(lines: FoundIngredient[]): FoundIngredient[] {
  const normalized = lines.map(normalizeLine)
  for (let count = MAX_LISTS; count > 1; count--) {
    const size = lines.length / count
    if (!Number.isInteger(size) || size < 2) continue
    const [first = [], ...others] = Array.from({ length: count }, (_, index) =>
      normalized.slice(index * size, (index + 1) * size),
    )
    if (others.every((other) => isSameList(first, other))) return lines.slice(0, size)
  }
  return lines
}

/** Whether the second list repeats the first one in other units or for more servings. */
function isSameList(first: readonly NormalizedLine[], second: readonly NormalizedLine[]): boolean {
  const foodsOf = (some: readonly NormalizedLine[]) => some.map(({ food }) => food)
  if (sharedPart(foodsOf(first), foodsOf(second)) < MIN_SHARED_PART) return false
  if (first.some(({ group }, index) => group !== second[index]?.group)) return false
  // "4 eggs" for a school is the same food as "1 egg" for a family.
  const singular = (food = '') => food.replace(/s$/, '')
  const isSameOrder = first.every(
    ({ food }, index) => singular(food) === singular(second[index]?.food),
  )
  if (isSameOrder && first.length >= MIN_FOODS_OF_DISH) return true
  // Two kinds of biscuits share most foods too, but with different amounts in the same units.
  const units = new Map(first.map(({ food, unit }) => [food, unit]))
  const firstLines = new Set(first.map(({ line }) => line))
  const others = second.filter(({ food, line }) => units.has(food) && !firstLines.has(line))
  const isInOtherUnits = others.every(({ food, unit }) => units.get(food) !== unit)
  return isInOtherUnits && (others.length > 0 || isSameOrder)
}

function splitByGroup(lines: readonly FoundIngredient[]): FoundIngredient[][] {
  const groups: FoundIngredient[][] = []
  for (const line of lines) {
    const last = groups.at(-1)
    if (last && last[0]?.group === line.group) last.push(line)
    else groups.push([line])
  }
  return groups
}

function sharedPart(a: readonly string[], b: readonly string[]): number {
  const linesOfA = new Set(a)
  return b.filter((line) => linesOfA.has(line)).length / Math.max(a.length, b.length, 1)
}

type NormalizedLine = { food: string; unit: string | null; line: string; group: string | null }

/** Normalizes a line for comparison: "½ tbsp flour – for a crisp crust" equals "0.5 tbsp flour". */
function normalizeLine(ingredient: FoundIngredient): NormalizedLine {
  const { text, amount } = readIngredient(ingredient, 'metric')
  const food = foldName(text.split(/[,(]|\s[–—-]\s/, 1)[0] ?? '')
  return {
    food,
    unit: amount.unit,
    line: [amount.value, amount.unit, food].join(' '),
    group: ingredient.group,
  }
}

function combineForms(a: FoundRecipe, b: FoundRecipe): FoundRecipe {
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
