import type { Table } from '@fendles/core/schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { writableFields } from '@fendles/core/schema/writableFields'
import type { ShoppingList } from '@fendles/core/shopping/shoppingList'
import { timestampSchema } from '@fendles/core/wire/timestamp'
import { z } from 'zod'
import type { SqlRow } from '../database/port'
import { decodeRow } from './decodeRow'
import { jsonObjectSql, makeRead, type Read } from './makeRead'

/** Each table as a single JSON text, so that all of them are read at the same moment. */
type ShoppingTables = { recipes: string; sources: string; lines: string; aisles: string }

const rowFields = {
  id: z.string(),
  createdAt: timestampSchema,
  clientUpdatedAt: timestampSchema.nullable(),
}
const recipeSchema = z.object({ ...writableFields(shopping_recipes), ...rowFields })
const sourceSchema = z.object({ ...writableFields(shopping_sources), ...rowFields })
const lineSchema = z.object({ ...writableFields(shopping_lines), ...rowFields })
const aisleSchema = z.object({ ...writableFields(shopping_aisles), ...rowFields })

export function leftToBuyRead(): Read<{ left: number }> {
  return makeRead(
    Sql`SELECT count(*) AS "left" FROM shopping_lines WHERE deleted_at IS NULL AND ticked_at IS NULL`,
  )
}

/** Everything on the shopping list, in the order it was added. */
export function shoppingListRead(): Read<ShoppingTables> {
  return makeRead(
    Sql`SELECT ${rowsSql(shopping_recipes)} AS recipes, ${rowsSql(shopping_sources)} AS sources,
      ${rowsSql(shopping_lines)} AS lines, ${rowsSql(shopping_aisles)} AS aisles`,
  )
}

export function shoppingListOf([tables]: readonly ShoppingTables[]): ShoppingList {
  return {
    recipes: rowsOf(shopping_recipes, tables?.recipes, recipeSchema),
    sources: rowsOf(shopping_sources, tables?.sources, sourceSchema),
    lines: rowsOf(shopping_lines, tables?.lines, lineSchema),
    aisles: rowsOf(shopping_aisles, tables?.aisles, aisleSchema),
  }
}

function rowsSql({ name, columns }: Table): Sql {
  const names = Object.keys(columns).map((column) => [column, column])
  return Sql`(SELECT json_group_array(${jsonObjectSql(Object.fromEntries(names))})
    FROM (SELECT * FROM ${quoteIdent(name)} WHERE deleted_at IS NULL ORDER BY id))`
}

function rowsOf<Row>(table: Table, rows = '[]', schema: z.ZodType<Row>): Row[] {
  return JSON.parse(rows).map((row: SqlRow) => schema.parse(decodeRow(table, row)))
}
