import { newId } from '@fendles/core/ids/recordId'
import { shopping_lines, shopping_sources } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { sortShopping } from './sortShopping'
import { openTestAccount } from './testAccount'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

test.each([
  ['merges two lines for the same thing', ['2 onions', 'Onions, sliced'], ['onions']],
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
