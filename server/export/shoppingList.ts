import { shopping_lines, shopping_sources } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { AccountRows } from '../storage/accountRows'
import { markdownOf, plain } from './markdownBlocks'

type ToBuy = { name: string; isTicked: boolean; neededFor: string[] }

/** What is on the shopping list, with the words of everything that it is needed for. */
export function shoppingList(rows: AccountRows): ToBuy[] {
  const sources = groupBy(
    rows.where(shopping_sources, Sql`"deleted_at" IS NULL`),
    (row) => row.line_id,
  )
  return rows.where(shopping_lines, Sql`"deleted_at" IS NULL`).map(({ id, name, ticked_at }) => {
    const words = (sources.get(id) ?? []).map(({ original_text }) => original_text.trim())
    const neededFor = words.filter((text) => text !== name)
    return { name, isTicked: ticked_at !== null, neededFor }
  })
}

export function shoppingText(toBuy: readonly ToBuy[]): string {
  const items = toBuy.map(({ name, isTicked, neededFor }) => ({
    checked: isTicked,
    children: plain(neededFor.length > 0 ? `${name} (${neededFor.join('; ')})` : name),
    sublists: [],
  }))
  return markdownOf([{ type: 'list', ordered: false, start: 1, items }])
}
