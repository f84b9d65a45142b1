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
  /** When a person last changed it, according to their device's clock. */
  clientUpdatedAt: string | null
}

export type ListedRecipe = Row & WritableValues<typeof shopping_recipes>

/** What a `ShoppingLine` comes from: an ingredient or typed text. */
export type ShoppingSource = Row & WritableValues<typeof shopping_sources>

/** A thing to buy. Combines one or more sources. */
export type ShoppingLine = Row & WritableValues<typeof shopping_lines>

export type ShoppingAisle = Row & WritableValues<typeof shopping_aisles>

/** Excludes deleted rows. */
export type ShoppingList = {
  recipes: readonly ListedRecipe[]
  sources: readonly ShoppingSource[]
  lines: readonly ShoppingLine[]
  aisles: readonly ShoppingAisle[]
}

export type PlanContext = { list: ShoppingList; newId(): string; now: string }

export function sourcesOfLine(list: ShoppingList, lineId: string): ShoppingSource[] {
  return list.sources.filter((source) => source.lineId === lineId)
}

export function sourcesOfRecipe(list: ShoppingList, listedId: string): ShoppingSource[] {
  return list.sources.filter((source) => source.shoppingRecipeId === listedId)
}
