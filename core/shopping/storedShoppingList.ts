import { z } from 'zod'
import { fieldsOf } from '../schema/fieldsOf'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '../schema/recipeTables'
import { writableFields } from '../schema/writableFields'
import { timestampSchema } from '../wire/timestamp'
import type { ShoppingList } from './shoppingList'

type StoredRows = readonly Readonly<Record<string, unknown>>[]

const rowFields = {
  id: z.string(),
  createdAt: timestampSchema,
  clientUpdatedAt: timestampSchema.nullable(),
}
const recipeSchema = z.object({ ...writableFields(shopping_recipes), ...rowFields })
const sourceSchema = z.object({ ...writableFields(shopping_sources), ...rowFields })
const lineSchema = z.object({ ...writableFields(shopping_lines), ...rowFields })
const aisleSchema = z.object({ ...writableFields(shopping_aisles), ...rowFields })

/** Reads the list from the rows of its tables. Leave out deleted rows. */
export function storedShoppingList(rows: Record<keyof ShoppingList, StoredRows>): ShoppingList {
  return {
    recipes: rows.recipes.map((row) => recipeSchema.parse(fieldsOf(shopping_recipes, row))),
    sources: rows.sources.map((row) => sourceSchema.parse(fieldsOf(shopping_sources, row))),
    lines: rows.lines.map((row) => lineSchema.parse(fieldsOf(shopping_lines, row))),
    aisles: rows.aisles.map((row) => aisleSchema.parse(fieldsOf(shopping_aisles, row))),
  }
}
