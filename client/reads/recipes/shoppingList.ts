import type { Table } from '@fendles/core/schema/defineTable'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ShoppingList } from '@fendles/core/shopping/shoppingList'
import { storedShoppingList } from '@fendles/core/shopping/storedShoppingList'
import { jsonObjectSql, makeRead, type Read } from '../makeRead'

/** Each table as a single JSON text, so that all of them are read at the same moment. */
type ShoppingTables = { recipes: string; sources: string; lines: string; aisles: string }

export function leftToBuyRead(): Read<{ left: number }> {
  return makeRead(
    Sql`SELECT count(*) AS "left" FROM shopping_lines WHERE deleted_at IS NULL AND ticked_at IS NULL`,
  )
}

/** Everything on the shopping list, in the order it was added. */
export function shoppingListRead(): Read<ShoppingTables> {
  // A recipe can be renamed without changing the list.
  const title = Sql`ifnull((SELECT name FROM entities WHERE entities.id = recipe_id), title)`
  return makeRead(
    Sql`SELECT ${rowsSql(shopping_recipes, { title })} AS recipes, ${rowsSql(shopping_sources)} AS sources,
      ${rowsSql(shopping_lines)} AS lines, ${rowsSql(shopping_aisles)} AS aisles`,
  )
}

export function shoppingListOf([tables]: readonly ShoppingTables[]): ShoppingList {
  return storedShoppingList({
    recipes: JSON.parse(tables?.recipes ?? '[]'),
    sources: JSON.parse(tables?.sources ?? '[]'),
    lines: JSON.parse(tables?.lines ?? '[]'),
    aisles: JSON.parse(tables?.aisles ?? '[]'),
  })
}

function rowsSql({ name, columns }: Table, computed: Record<string, Sql> = {}): Sql {
  const names = Object.keys(columns).map((column) => [column, column])
  return Sql`(SELECT json_group_array(${jsonObjectSql({ ...Object.fromEntries(names), ...computed })})
    FROM (SELECT * FROM ${quoteIdent(name)} WHERE deleted_at IS NULL ORDER BY id))`
}
