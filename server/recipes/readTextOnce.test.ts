import { thingLinks } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestAccount } from '../operations/testAccount'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { startTestServer } from '../testServer'

const PANCAKES = '# Pancakes\n## Ingredients\n- 2 dl flour\n## Steps\n1. Fry it.'

const LONG = `${PANCAKES}\n# Other words\n${'A story about breakfast.\n'.repeat(500)}`

test.each([
  ['a short note', PANCAKES, Sql`UPDATE read_texts SET reader = reader - 1, recipes = '[]'`],
  ['a long note', LONG, Sql`UPDATE read_texts SET reader = reader - 1, recipes = '[]'`],
  ['a note saved before parser results were stored', PANCAKES, Sql`DELETE FROM read_texts`],
])('finds a recipe that an earlier parser missed in %s', async (_what, content, makeOlder) => {
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const note = await anna.note(content)
  const isFound = () =>
    accountRows(server.context.db, anna.userId).where(thingLinks, Sql`"item_id" = ?`, note)
      .length === 1
  await expect.poll(isFound).toBe(true)
  await server.restart(() => {
    const db = openDatabase(server.folder)
    for (const table of ['entities', 'item_entities', 'recipe_records', 'recipe_origins']) {
      db.exec(Sql`DELETE FROM ${quoteIdent(table)}`)
    }
    db.exec(makeOlder)
    db.close()
  })
  await expect.poll(isFound).toBe(true)
  await server.stop()
})
