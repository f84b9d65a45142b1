import type { Table } from '../schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '../schema/recipeTables'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'

/** The tables that a change to the list may write to. */
export const SHOPPING_TABLES: Record<ShoppingWrite['table'], Table> = {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
}
