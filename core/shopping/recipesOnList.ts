import type { ThingId } from '../ids/recordId'
import { recipeValuesEqual } from '../recipes/records/recipeValuesEqual'
import type { Amount } from '../recipes/records/recordContents'
import { isPositive } from '../values/isPositive'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import { nameToBuy } from './aisles'
import { deletion, removeSources } from './removeSources'
import {
  type ListedRecipe,
  type PlanContext,
  type ShoppingList,
  type ShoppingSource,
  sourcesOfRecipe,
} from './shoppingList'
import { ticksAfter } from './ticksAfter'

type Ingredient = {
  id: string
  /** As the recipe has it. */
  text: string
  /** What to buy. */
  name: string
  amount: Amount | null
}

export type RecipeToBuy = {
  recipeId: ThingId
  title: string
  /** For how many it is written. */
  baseServings: number | null
  ingredients: readonly Ingredient[]
}

type AddedRecipe = {
  recipe: RecipeToBuy
  /** As it was when it was put on the list, if it has changed since. */
  before?: RecipeToBuy
  servings: number | null
  /** What the amounts are multiplied by. */
  scale: number
  /** The ids of the ingredients that are wanted. */
  wanted: ReadonlySet<string>
}

/** A recipe that is on the list, unless all of it is bought: then it can only be added anew. */
export function recipeOnList(list: ShoppingList, recipeId: ThingId): ListedRecipe | null {
  const listed = list.recipes.find((recipe) => recipe.recipeId === recipeId)
  return listed && !isBought(list, listed) ? listed : null
}

/** Puts a recipe on the list, or brings what is there of it up to date. */
export function planAddRecipe(added: AddedRecipe, context: PlanContext): ShoppingWrite[] {
  const { list } = context
  const { recipeId } = added.recipe
  const bought = list.recipes.filter(
    (listed) => listed.recipeId === recipeId && isBought(list, listed),
  )
  const listed = recipeOnList(list, recipeId)
  if (!isPositive(added.scale) || (!listed && added.wanted.size === 0)) return []
  return [
    ...bought.flatMap(({ id }) => planRemoveRecipe(id, context)),
    ...(listed ? bringUpToDate(listed, added, context) : addNew(added, context)),
  ]
}

/** The ingredients of a recipe that are on the list, by their ids. */
export function ingredientsOnList(list: ShoppingList, recipe: RecipeToBuy): ReadonlySet<string> {
  const listed = recipeOnList(list, recipe.recipeId)
  const sources = listed ? sourcesOfRecipe(list, listed.id) : []
  return new Set(sources.flatMap((source) => ingredientOf(source, recipe) ?? []))
}

/** Earlier versions of the app named the ingredients of some recipes by their place. */
function ingredientOf({ ingredientKey: key }: ShoppingSource, { ingredients }: RecipeToBuy) {
  return ingredients[Number(key ?? Number.NaN)]?.id ?? key
}

/**
 * A recipe on the list has changed: it is bought for as many people. What is new in it is bought too,
 * and what the person had left out stays out.
 */
export function planCorrectRecipe(
  { before, after }: { before: RecipeToBuy; after: RecipeToBuy },
  context: PlanContext,
): ShoppingWrite[] {
  const listed = recipeOnList(context.list, after.recipeId)
  if (!listed) return []
  const chosen = ingredientsOnList(context.list, before)
  const known = new Set(before.ingredients.map(({ id }) => id))
  // The list may still hold another version: then nobody knows what would be left out of this one.
  const isInStep = [...chosen].every((id) => known.has(id))
  const isLeftOut = (id: string) => isInStep && known.has(id) && !chosen.has(id)
  const wanted = new Set(after.ingredients.flatMap(({ id }) => (isLeftOut(id) ? [] : id)))
  const { servings } = listed
  const { baseServings } = after
  const scale = servings !== null && baseServings ? servings / baseServings : listed.scale
  return planAddRecipe({ recipe: after, before, servings, scale, wanted }, context)
}

function addNew({ recipe, servings, scale, wanted }: AddedRecipe, context: PlanContext) {
  const { recipeId, title, baseServings, ingredients } = recipe
  const id = context.newId()
  const fields = { recipeId, title, servings, scale, baseServings }
  return [
    { table: 'shopping_recipes', op: 'upsert', id, fields } as const,
    ...ingredients
      .filter((ingredient) => wanted.has(ingredient.id))
      .flatMap((ingredient) => addIngredient(id, ingredient, context)),
  ]
}

function bringUpToDate(
  listed: ListedRecipe,
  { recipe, before = recipe, servings, scale, wanted }: AddedRecipe,
  context: PlanContext,
): ShoppingWrite[] {
  const { list } = context
  const { title, ingredients, baseServings } = recipe
  const now = { title, servings, scale, baseServings }
  const isSame = recipeValuesEqual({ ...listed, ...now }, listed)
  const sources = sourcesOfRecipe(list, listed.id)
  const bought = ingredients
    .filter(({ id }) => wanted.has(id))
    .map((ingredient) => ({
      ingredient,
      source: sources.find(
        (source) =>
          ingredientOf(source, before) === ingredient.id && isStillFor(source, ingredient, list),
      ),
    }))
  const kept = new Set(bought.map(({ source }) => source))
  const gone = sources.filter((source) => source.ingredientKey !== null && !kept.has(source))
  const removal = removeSources(list, gone)
  return [
    ...(isSame ? [] : [changeRecipe(listed.id, now)]),
    ...bought.flatMap(({ ingredient, source }): ShoppingWrite[] => {
      const { id: ingredientKey, text: originalText, amount } = ingredient
      if (!source) return addIngredient(listed.id, ingredient, context)
      const wanted = { ingredientKey, originalText, amount }
      if (recipeValuesEqual({ ...source, ...wanted }, source)) return []
      const fields = { ...wanted, toLineUnit: null, sortState: 'waiting' as const }
      return [{ table: 'shopping_sources', op: 'upsert', id: source.id, fields }]
    }),
    ...ticksAfter(
      bought.flatMap(({ ingredient, source }) =>
        source
          ? {
              source,
              before: needOf(source, listed.scale),
              after: { ...ingredient, scale },
            }
          : [],
      ),
      { before: list, list },
    ),
    // The recipe stays for what was added just now.
    ...(bought.length > 0 ? removal.filter(({ id }) => id !== listed.id) : removal),
  ]
}

/** Where "flour" became "rye flour", one would buy the wrong thing. What a person called it stays. */
function isStillFor(
  { lineId, originalText }: ShoppingSource,
  { text, name }: Ingredient,
  { lines }: ShoppingList,
): boolean {
  const line = lines.find((one) => one.id === lineId)
  const isNamed = originalText === text || line?.nameBy !== 'model'
  return isNamed || nameToBuy(line.name) === nameToBuy(name.trim() || text)
}

/** It gets a line of its own. Which lines are the same thing to buy is for the server to find out. */
function addIngredient(
  shoppingRecipeId: string,
  { id: ingredientKey, text, name, amount }: Ingredient,
  { newId }: PlanContext,
): ShoppingWrite[] {
  const lineId = newId()
  const line = { name: name.trim() || text, unit: amount?.unit ?? null }
  const source = { lineId, shoppingRecipeId, ingredientKey, originalText: text, amount }
  return [
    { table: 'shopping_lines', op: 'upsert', id: lineId, fields: line },
    { table: 'shopping_sources', op: 'upsert', id: newId(), fields: source },
  ]
}

/** Its amounts go; what others need of the same things stays. */
export function planRemoveRecipe(listedId: string, { list }: PlanContext): ShoppingWrite[] {
  if (!list.recipes.some(({ id }) => id === listedId)) return []
  const removal = removeSources(list, sourcesOfRecipe(list, listedId))
  const isRemoved = removal.some(({ id }) => id === listedId)
  return isRemoved ? removal : [...removal, deletion('shopping_recipes', listedId)]
}

/** `before` is the list as it was when the person began to choose: quick taps go back and forth. */
export function planRecipeServings(
  { listedId, servings, before }: { listedId: string; servings: number; before: ShoppingList },
  { list }: PlanContext,
): ShoppingWrite[] {
  const listed = list.recipes.find(({ id }) => id === listedId)
  if (!listed) return []
  const scale = listed.baseServings === null ? listed.scale : servings / listed.baseServings
  const isSame = listed.servings === servings && listed.scale === scale
  if (isSame || !isPositive(scale)) return []
  const scaleBefore = before.recipes.find(({ id }) => id === listedId)?.scale ?? listed.scale
  const changes = sourcesOfRecipe(list, listedId).map((source) => ({
    source,
    before: needOf(source, scaleBefore),
    after: needOf(source, scale),
  }))
  return [changeRecipe(listedId, { servings, scale }), ...ticksAfter(changes, { before, list })]
}

function needOf({ originalText: text, amount }: ShoppingSource, scale: number) {
  return { text, amount, scale }
}

function changeRecipe(
  id: string,
  fields: Partial<Pick<ListedRecipe, 'servings' | 'scale' | 'title' | 'baseServings'>>,
): ShoppingWrite {
  return { table: 'shopping_recipes', op: 'upsert', id, fields }
}

function isBought(list: ShoppingList, { id }: ListedRecipe): boolean {
  const unticked = new Set(
    list.lines.filter(({ tickedAt }) => tickedAt === null).map((line) => line.id),
  )
  return !sourcesOfRecipe(list, id).some(({ lineId }) => unticked.has(lineId))
}
