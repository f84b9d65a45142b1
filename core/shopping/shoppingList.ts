import type {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '../schema/recipeTables'
import type { WritableValues } from '../schema/writableFields'

type Row = {
  id: string
  createdAt: string
  /** When a person changed it last, by the clock of their device. */
  clientUpdatedAt: string | null
}

/** A recipe whose ingredients are on the list. */
export type ListedRecipe = Row & WritableValues<typeof shopping_recipes>

/** An ingredient, or words that somebody typed. */
export type ShoppingSource = Row & WritableValues<typeof shopping_sources>

/** A thing to buy. It gathers one or more sources. */
export type ShoppingLine = Row & WritableValues<typeof shopping_lines>

export type ShoppingAisle = Row & WritableValues<typeof shopping_aisles>

/** All that is on the list; nothing that was taken off. */
export type ShoppingList = {
  recipes: readonly ListedRecipe[]
  sources: readonly ShoppingSource[]
  lines: readonly ShoppingLine[]
  aisles: readonly ShoppingAisle[]
}

/** What changes of the list are planned with. */
export type PlanContext = { list: ShoppingList; newId(): string; now: string }

export function sourcesOfLine(list: ShoppingList, lineId: string): ShoppingSource[] {
  return list.sources.filter((source) => source.lineId === lineId)
}

export function sourcesOfRecipe(list: ShoppingList, listedId: string): ShoppingSource[] {
  return list.sources.filter((source) => source.shoppingRecipeId === listedId)
}
