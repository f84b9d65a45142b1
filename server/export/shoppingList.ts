import type { Block } from '@fendles/core/note-text/document'
import { amountSchema } from '@fendles/core/recipes/records/recordContents'
import { lineScale } from '@fendles/core/recipes/shown/lineScale'
import { showAmount } from '@fendles/core/recipes/shown/shownAmount'
import {
  shopping_aisles,
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { groupBy } from '@fendles/core/values/groupBy'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
import { readSettings } from '../people/personSettings'
import type { AccountRows } from '../storage/accountRows'
import { EMPTY_LINE, heading, plain } from './markdownBlocks'

type ToBuy = {
  name: string
  isTicked: boolean
  /** The amount that the person has entered instead of the calculated one. */
  amount: string | null
  aisle: string | null
  neededFor: string[]
}

const LIVE_SQL = Sql`"deleted_at" IS NULL`

export function shoppingList(rows: AccountRows): ToBuy[] {
  const aisles = rows.where(shopping_aisles, LIVE_SQL).sort((a, b) => a.position - b.position)
  const sources = groupBy(rows.where(shopping_sources, LIVE_SQL), (row) => row.line_id)
  const recipes = new Map(
    rows.where(shopping_recipes, LIVE_SQL).map(({ id, recipe_id, title, scale }) => {
      return [id, { name: rows.find(things, recipe_id)?.name ?? title, scale }]
    }),
  )
  const locale = readSettings(rows.db, rows.account).locale ?? 'en'
  const orderOf = (id: string | null) => aisles.findIndex((aisle) => aisle.id === id)
  return rows
    .where(shopping_lines, LIVE_SQL)
    .sort((a, b) => orderOf(a.aisle_id) - orderOf(b.aisle_id))
    .map(({ id, name, ticked_at, aisle_id, amount_by_person }) => {
      const { text } = recordOf(parsedJson(amount_by_person))
      const neededFor = (sources.get(id) ?? []).map((source) => {
        const text = source.original_text.trim()
        const recipe = recipes.get(source.shopping_recipe_id ?? '')
        if (!recipe) return text
        const needed = amountSchema.safeParse(parsedJson(source.amount)).data
        const scale = needed ? lineScale({ text, amount: needed }, recipe.scale) : 1
        const amount = needed && showAmount(needed, { scale, units: 'original', locale }).text
        return [amount, text, 'for', recipe.name].filter(Boolean).join(' ')
      })
      return {
        name,
        isTicked: ticked_at !== null,
        amount: typeof text === 'string' ? text : null,
        aisle: aisles[orderOf(aisle_id)]?.name ?? null,
        neededFor: neededFor.filter((words) => words !== name),
      }
    })
}

export function shoppingParts(toBuy: readonly ToBuy[]): Block[][] {
  return [...groupBy(toBuy, ({ aisle }) => aisle)].map(([aisle, lines]) => {
    const items = lines.map(({ name, isTicked, amount, neededFor }) => {
      const words = amount ? `${name}, ${amount}` : name
      return {
        checked: isTicked,
        children: plain(neededFor.length > 0 ? `${words} (${neededFor.join('; ')})` : words),
        sublists: [],
      }
    })
    const title = aisle === null ? [] : [heading(2, aisle), EMPTY_LINE]
    return [...title, { type: 'list', ordered: false, start: 1, items }]
  })
}
