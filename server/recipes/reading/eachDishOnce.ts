import { foldName } from '@fendles/core/ids/textFolding'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { foodsIn } from './foodsIn'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'

const MIN_SHARED_PART = 0.7
const NEARLY_ALL = 0.9
/** Dough and crumble can share three foods, in the same order. */
const MIN_FOODS_OF_DISH = 5
/** Fewer are only the beginning of a list, or its tags. */
export const MIN_STATED = 4
/** A page can have its list for each number of people. */
const MAX_LISTS = 12

/** Many pages have their recipe in two forms, of which one says less. */
export function eachDishOnce(recipes: readonly FoundRecipe[]): FoundRecipe[] {
  const found: Dish[] = []
  for (const recipe of recipes) {
    const dish = { recipe, lines: recipe.ingredients.map((line) => inShort(line).line) }
    const same = found.find((one) => isSameDish(one, dish))
    if (same) same.recipe = fullerOf(same.recipe, recipe)
    else found.push(dish)
  }
  return found.map(({ recipe }) => recipe)
}

type Dish = { recipe: FoundRecipe; lines: string[] }

function isSameDish(a: Dish, b: Dish): boolean {
  const shared = sharedPart(a.lines, b.lines)
  // Each form can have its own name for the search machines. Two sorts of muffins share most, not all.
  if (shared > NEARLY_ALL) return true
  if (foldName(a.recipe.title ?? '') !== foldName(b.recipe.title ?? '')) return false
  return shared > 0 || a.lines.length * b.lines.length === 0
}

/**
 * Whether people read more foods on a page than it states for programs. What is several times as long has
 * the same foods for more people, products or the method.
 */
export function isFullerList(
  seen: readonly FoundIngredient[],
  stated: readonly FoundIngredient[],
): boolean {
  const more = seen.length - stated.length
  const amounts = amountsIn(seen) - amountsIn(stated)
  // Tools and buttons have none.
  const areFoods = amounts > 0 && 2 * amounts >= more
  const isOneList = stated.length > 0 && more <= Math.max(stated.length, MIN_STATED)
  if (!areFoods || !isOneList) return false
  const lines = new Set(seen.map((line) => inShort(line).line))
  return stated.every((line) => lines.has(inShort(line).line))
}

/** Whether two lists name the same foods, as far as the shorter one goes. */
export function isSameFood(
  one: readonly FoundIngredient[],
  other: readonly FoundIngredient[],
): boolean {
  const [few = [], many = []] = [one, other].toSorted((a, b) => a.length - b.length)
  return 2 * foodsIn(few).countIn(many.map(({ text }) => text).join('\n')) >= few.length
}

export const amountsIn = (lines: readonly FoundIngredient[]) =>
  lines.filter(({ text }) => /[\d\p{No}]/u.test(text)).length

/** The first of several lists that say the same in other units or for more people, also within a group. */
export function listOnce(lines: FoundIngredient[]): FoundIngredient[] {
  const once = firstOfAlike(lines)
  return once.length < lines.length ? once : inGroups(lines).flatMap(firstOfAlike)
}

function firstOfAlike(lines: FoundIngredient[]): FoundIngredient[] {
  const said = lines.map(inShort)
  for (let count = MAX_LISTS; count > 1; count--) {
    const size = lines.length / count
    if (!Number.isInteger(size) || size < 2) continue
    const [first = [], ...others] = Array.from({ length: count }, (_, at) =>
      said.slice(at * size, (at + 1) * size),
    )
    if (others.every((other) => isSameList(first, other))) return lines.slice(0, size)
  }
  return lines
}

/** Dough and crumble, or two sorts of biscuits, share most foods too, but each takes its own amounts. */
function isSameList(first: readonly Short[], second: readonly Short[]): boolean {
  const foodsOf = (some: readonly Short[]) => some.map(({ food }) => food)
  if (sharedPart(foodsOf(first), foodsOf(second)) < MIN_SHARED_PART) return false
  if (first.some(({ group }, at) => group !== second[at]?.group)) return false
  // "4 eggs" for a school, and "1 egg" for a home
  const one = (food = '') => food.replace(/s$/, '')
  const isSameOrder = first.every(({ food }, at) => one(food) === one(second[at]?.food))
  if (isSameOrder && first.length >= MIN_FOODS_OF_DISH) return true
  const units = new Map(first.map(({ food, unit }) => [food, unit]))
  const known = new Set(first.map(({ line }) => line))
  const others = second.filter(({ food, line }) => units.has(food) && !known.has(line))
  const isInOtherUnits = others.every(({ food, unit }) => units.get(food) !== unit)
  return isInOtherUnits && (others.length > 0 || isSameOrder)
}

function inGroups(lines: readonly FoundIngredient[]): FoundIngredient[][] {
  const groups: FoundIngredient[][] = []
  for (const line of lines) {
    const last = groups.at(-1)
    if (last && last[0]?.group === line.group) last.push(line)
    else groups.push([line])
  }
  return groups
}

/** Of the longer of two lists, the part that is in both. */
function sharedPart(a: readonly string[], b: readonly string[]): number {
  const known = new Set(a)
  return b.filter((line) => known.has(line)).length / Math.max(a.length, b.length, 1)
}

type Short = { food: string; unit: string | null; line: string; group: string | null }

/** "½ tbsp flour – for a crisp crust" is "0.5 tbsp flour". */
function inShort(ingredient: FoundIngredient): Short {
  const { text, amount } = readIngredient(ingredient, 'metric')
  const food = foldName(text.split(/[,(]|\s[–—-]\s/, 1)[0] ?? '')
  return {
    food,
    unit: amount.unit,
    line: [amount.value, amount.unit, food].join(' '),
    group: ingredient.group,
  }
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
