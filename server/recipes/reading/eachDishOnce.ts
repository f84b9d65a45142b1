import { foldName } from '@fendles/core/ids/textFolding'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'

const MOST_OF_IT = 0.7
const NEARLY_ALL = 0.9
/** Dough and crumble can share three foods, in the same order. */
const FEWEST_OF_A_DISH = 5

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

/** Whether one list has all of the other, and more of it with amounts. */
export function isFullerList(
  one: readonly FoundIngredient[],
  other: readonly FoundIngredient[],
): boolean {
  const lines = new Set(one.map((line) => inShort(line).line))
  return amountsIn(one) > amountsIn(other) && other.every((line) => lines.has(inShort(line).line))
}

/** Whether two lists name the same foods, as far as the shorter one goes: "butter", "1 cup cold butter". */
export function isSameFood(
  one: readonly FoundIngredient[],
  other: readonly FoundIngredient[],
): boolean {
  const foodsOf = (lines: readonly FoundIngredient[]) => lines.map((line) => inShort(line).food)
  const [few = [], many = []] = [foodsOf(one), foodsOf(other)].toSorted(
    (a, b) => a.length - b.length,
  )
  const shared = few.filter((food) => many.some((name) => isPart(food, name) || isPart(name, food)))
  return 2 * shared.length >= few.length
}

const isPart = (words: string, name: string) => words !== '' && ` ${name} `.includes(` ${words} `)

export const amountsIn = (lines: readonly FoundIngredient[]) =>
  lines.filter(({ text }) => /[\d\p{No}]/u.test(text)).length

/** Without the second half of a list that says the same in other units, or for more people. */
export function inOneSystem(lines: FoundIngredient[]): FoundIngredient[] {
  const half = lines.length / 2
  const said = lines.map(inShort)
  const [first, second] = [said.slice(0, half), said.slice(half)]
  const foodsOf = (some: typeof said) => some.map(({ food }) => food)
  // Dough and crumble share most foods too, but take more or less of them.
  const hasOwnAmount = (one: Short) =>
    first.some(({ food, unit }) => food === one.food && unit === one.unit) &&
    !first.some(({ line }) => line === one.line)
  // "Ingredients (for a home)", "Ingredients (for a school)"
  const one = (food = '') => food.replace(/s$/, '')
  const isOtherSize =
    half >= FEWEST_OF_A_DISH &&
    lines.every(({ group }) => group === lines[0]?.group) &&
    first.every(({ food }, at) => one(food) === one(second[at]?.food))
  const isDouble =
    half > 1 &&
    sharedPart(foodsOf(first), foodsOf(second)) > MOST_OF_IT &&
    (isOtherSize || !second.some(hasOwnAmount))
  return isDouble ? lines.slice(0, half) : lines
}

/** Of the longer of two lists, the part that is in both. */
function sharedPart(a: readonly string[], b: readonly string[]): number {
  const known = new Set(a)
  return b.filter((line) => known.has(line)).length / Math.max(a.length, b.length, 1)
}

type Short = { food: string; unit: string | null; line: string }

/** "½ tbsp flour – for a crisp crust" is "0.5 tbsp flour". */
function inShort(ingredient: FoundIngredient): Short {
  const { text, amount } = readIngredient(ingredient, 'metric')
  const food = foldName(text.split(/[,(]|\s[–—-]\s/, 1)[0] ?? '')
  return { food, unit: amount.unit, line: [amount.value, amount.unit, food].join(' ') }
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
