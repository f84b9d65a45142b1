import { foldName } from '@fendles/core/ids/textFolding'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'

const MOST_OF_IT = 0.7

/** Many pages have their recipe in two forms, of which one says less. */
export function eachDishOnce(recipes: readonly FoundRecipe[]): FoundRecipe[] {
  const found: Dish[] = []
  for (const recipe of recipes) {
    const dish = { recipe, foods: foodsIn(recipe.ingredients) }
    const same = found.find((one) => isSameDish(one, dish))
    if (same) same.recipe = fullerOf(same.recipe, recipe)
    else found.push(dish)
  }
  return found.map(({ recipe }) => recipe)
}

type Dish = { recipe: FoundRecipe; foods: string[] }

function isSameDish(a: Dish, b: Dish): boolean {
  // Each form can have its own name for the search machines.
  if (isMostlyIn(a.foods, b.foods)) return true
  if (foldName(a.recipe.title ?? '') !== foldName(b.recipe.title ?? '')) return false
  return b.foods.some((food) => a.foods.includes(food)) || a.foods.length * b.foods.length === 0
}

/** Without the second half of a list that says the same in other units. */
export function inOneSystem(lines: FoundIngredient[]): FoundIngredient[] {
  const half = lines.length / 2
  const foods = foodsIn(lines)
  const isDouble = half > 1 && isMostlyIn(foods.slice(0, half), foods.slice(half))
  return isDouble ? lines.slice(0, half) : lines
}

function isMostlyIn(a: readonly string[], b: readonly string[]): boolean {
  const known = new Set(a)
  const shared = b.filter((food) => known.has(food))
  return shared.length > MOST_OF_IT * Math.max(a.length, b.length)
}

/** "flour" of "½ tbsp flour – for a crisp crust" */
const foodsIn = (lines: readonly FoundIngredient[]) =>
  lines.map((line) => {
    const { text } = readIngredient(line, 'metric')
    return foldName(text.split(/[,(]|\s[–—-]\s/, 1)[0] ?? '')
  })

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
