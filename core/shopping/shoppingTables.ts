import type { Table } from '../schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '../schema/recipeTables'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'

export const SHOPPING_TABLES: Record<ShoppingWrite['table'], Table> = {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
}
