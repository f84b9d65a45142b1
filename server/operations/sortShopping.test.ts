import { newId } from '@fendles/core/ids/recordId'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { shopping_lines, shopping_sources } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { roundUpPieces } from '@fendles/core/shopping/roundUpPieces'
import { toShoppingItem } from '@fendles/core/shopping/toShoppingItem'
import { totalAmounts } from '@fendles/core/shopping/totalAmounts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { amountOf, sortShopping } from './sortShopping'
import { openTestAccount } from './testAccount'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

test.each([
  ['merges two lines for the same thing', ['2 onions', 'Onions, sliced'], ['onions']],
  ['merges lines whose remark only describes them', ['2 eggs', 'Eggs (room temp.)'], ['eggs']],
  [
    'keeps a line that lists several things with amounts',
    ['onions', '2 onions, 3 carrots, milk'],
    ['onions', '2 onions, 3 carrots, milk'],
  ],
  [
    'keeps a line that lists several things without amounts',
    ['onions', 'onions, carrots, milk'],
    ['onions', 'onions, carrots, milk'],
  ],
  [
    'keeps a line separate if it says whom something is for',
    ['milk', '1 milk for Anna'],
    ['milk', 'milk for Anna'],
  ],
  [
    'keeps a remark after the thing to buy',
    ['1 present, for Tove’s birthday'],
    ['present, for Tove’s birthday'],
  ],
  [
    'keeps numbers that belong to a name',
    ['100 watt bulb', '40 watt bulb', '4 cheese pizza'],
    ['100 watt bulb', '40 watt bulb', '4 cheese pizza'],
  ],
  [
    'keeps a description after the thing to buy',
    ['500 g chicken, boneless'],
    ['chicken, boneless'],
  ],
])('%s', async (_title, typed, shown) => {
  const { rows, userId } = await openTestAccount(server)
  typed.forEach((text, index) => {
    const lineId = newId()
    const time = `2026-01-01T10:00:0${index}.000000Z`
    const fields = { user_id: userId, created_at: time, updated_at: time }
    rows.insert(shopping_lines, { id: lineId, name: text, ...fields })
    rows.insert(shopping_sources, { id: newId(), line_id: lineId, original_text: text, ...fields })
  })
  sortShopping(rows, '2026-01-01T10:01:00.000000Z')
  const lines = rows.where(shopping_lines, Sql`"deleted_at" IS NULL`)
  expect(lines.map(({ name }) => name).sort()).toEqual(shown.toSorted())
})

test.each<[string[], string[]]>([
  [['juice of 1 lemon', '2 lemons', 'zest of half a lemon'], ['lemon: 4']],
  [['Saft von 2 Zitronen', '1 Zitrone'], ['Zitronen: 3']],
  [['le jus d’un citron', '2 citrons'], ['citron: 3']],
  [['4 chicken breasts (about 600g)', '4 chicken breasts'], ['chicken breasts: 8']],
  [['1 cup (2 sticks) margarine', '1 cup margarine'], ['margarine: 2 cups']],
  [['4 chicken breasts (about 600g)'], ['chicken breasts (about 600g): 4']],
  [
    ['1 lemon', '1 lemon; 2 limes'],
    ['lemon: 1', 'lemon + 2 limes: 1'],
  ],
  [
    [
      '300 g potatoes (and 2 sweet potatoes)',
      '200 g potatoes',
      '1 pound (about 4 medium) potatoes',
    ],
    ['potatoes (and 2 sweet potatoes): 300 g', 'potatoes: 653.6 g'],
  ],
  [
    ['85g butter; 3 tbsp milk', '200 g butter'],
    ['butter: 200 g', 'butter + 3 tbsp milk: 85 g'],
  ],
  [
    ['150 g flour (and 1 tsp baking powder)', '100 g flour'],
    ['flour (and 1 tsp baking powder): 150 g', 'flour: 100 g'],
  ],
  [
    ['2 onions, 3 carrots', '2 onions, 3 carrots'],
    ['onions + 3 carrots: 2', 'onions + 3 carrots: 2'],
  ],
  [
    ['400 g flour, plus 50 g for dusting', '100 g flour'],
    ['flour plus 50 g for dusting: 400 g', 'flour: 100 g'],
  ],
  [
    ['4 tomatoes', '2 x 400g tins tomatoes', '1 x 400 g tin tomatoes'],
    ['tomatoes: 3 × 400 g tins', 'tomatoes: 4'],
  ],
  [
    ['4 Tomaten', '2 Dosen Tomaten'],
    ['Tomaten: 2 Dosen', 'Tomaten: 4'],
  ],
  [['200 g butter', '1 stick butter'], ['butter: 313.4 g']],
  [['3 garlic cloves', '2 cloves garlic, crushed'], ['garlic: 5 cloves']],
  [['3 Zehen Knoblauch', '1 Zehe Knoblauch, gehackt'], ['Knoblauch: 4 Zehen']],
  [['2 tbsp oil for frying', '1 tbsp oil'], ['oil: 3 tbsp']],
  [['1 Ei', '3 Eier'], ['Ei: 4']],
  [['1 cup 2% milk', '1 cup milk, 2%'], ['2% milk: 2 cups']],
  [
    ['500 g ground beef', '500 g beef'],
    ['beef: 500 g', 'ground beef: 500 g'],
  ],
  [['½ Pfund Butter', '100 g Butter'], ['Butter: 350 g']],
])('buys %j as %j', async (ingredients, bought) => {
  const { rows, userId } = await openTestAccount(server)
  ingredients.forEach((text, index) => {
    const line = readIngredient({ text, group: null }, 'metric')
    const { name, amount } = toShoppingItem({ ...line, name: line.text })
    const lineId = newId()
    const time = `2026-01-01T10:00:0${index}.000000Z`
    const fields = { user_id: userId, created_at: time, updated_at: time }
    rows.insert(shopping_lines, { id: lineId, name, unit: amount.unit, ...fields })
    const source = { line_id: lineId, original_text: text, amount, shopping_recipe_id: newId() }
    rows.insert(shopping_sources, { id: newId(), ...source, ...fields })
  })
  sortShopping(rows, '2026-01-01T10:01:00.000000Z')
  const lines = rows.where(shopping_lines, Sql`"deleted_at" IS NULL`).map(({ id, name }) => {
    const sources = rows.where(shopping_sources, Sql`"line_id" = ?`, id)
    const needs = sources.map((one) => ({
      amount: amountOf(one.to_line_unit ?? one.amount),
      scale: 1,
    }))
    const amounts = totalAmounts(needs, name).amounts.map((amount) =>
      formatRecipeAmount(roundUpPieces(amount), 'en'),
    )
    return `${name}: ${amounts.join(' + ')}`
  })
  expect(lines.toSorted()).toEqual(bought.toSorted())
})
