import { idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import {
  testIngredient,
  testSelection,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { batchesOf } from '@fendles/core/values/batchesOf'
import type { Page } from 'playwright-core'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { noteOp, openTestAccount, type TestOp, thingOp } from '../server/operations/testAccount'
import { startTestServer } from '../server/testServer'
import { browserWithLibrary } from './browserWithLibrary'
import { timeToOpen, timeToScroll } from './longList'
import { median } from './median'
import { reportRatio } from './reportRatio'

// Compares a list of 1,000 recipes with a list of 1,000 notes. The recipes have no photos, so the app draws a picture
// for each from its ingredients.

const COUNT = 1000
const BATCH = 100
const FOODS = 'butter flour eggs garlic onion tomatoes milk rice salt lemon carrots basil'.split(
  ' ',
)

buildWeb(TEST_BUILD)
const server = await startTestServer({ appFolder: TEST_BUILD.folder })
const person = await openTestAccount(server, 'anna')
const numbers = Array.from({ length: COUNT }, (_, number) => number)
const noteIds = numbers.map(() => newId())
const recipeIds = numbers.map(() => newId())
await push(
  noteIds.map((id, number) =>
    noteOp(id, { content: `Note ${number}\nword${number}`, source: 'text' }),
  ),
)
await push(
  recipeIds.map((id, number) =>
    thingOp(id, { kind: 'recipe', name: `Recipe ${number}`, attributes: { totalMinutes: 40 } }),
  ),
)
await push(
  recipeIds.map((entityId, number) => ({
    entity: 'item_entity',
    entityId: noteIds[number] ?? '',
    payload: { entityId },
  })),
)
for (const [number, id] of recipeIds.entries()) saveVersion(idFrom(id), number)

const { app, close } = await browserWithLibrary({ server, person })

const lists = [
  {
    button: '[data-testid="kind-tile-recipe"]',
    row: '[data-testid^="thing-row-"]',
    search: 'list-search',
    field: '[data-testid="list-search-field"]',
    found: `[data-testid="thing-row-${recipeIds[0]}"]`,
    terms: 'food0',
  },
  {
    button: '[data-testid="see-all-notes"]',
    row: '[data-testid^="note-row-"]',
    search: null,
    field: '[data-testid="search-field"]',
    found: `[data-testid="found-note-${noteIds[0]}"]`,
    terms: 'word0',
  },
]
const opening: number[][] = [[], []]
const scrolling: number[][] = [[], []]
const searching: number[][] = [[], []]
for (let round = 0; round < 8; round++) {
  for (const [index, { button, row, search, ...target }] of lists.entries()) {
    await openHome(app)
    opening[index]?.push(await app.evaluate(timeToOpen, { button, row }))
    scrolling[index]?.push(await timeToScroll(app))
    if (search) await app.getByTestId(search).click()
    else await app.goto(`${server.url}/search`)
    await app.locator(target.field).waitFor()
    await app.waitForTimeout(1000)
    searching[index]?.push(await app.evaluate(timeToFind, target))
  }
}
const against = `${COUNT} recipes, against ${COUNT} notes (goal: 1.5)`
reportRatio(`opening the list of ${against}`, opening.map(median))
reportRatio(`a frame of fast scrolling through ${against}`, scrolling.map(median))
reportRatio(`finding one of ${against}`, searching.map(median))

await close()
await server.stop()

async function push(ops: TestOp[]): Promise<void> {
  for (const batch of batchesOf(ops, BATCH)) await person.push(...batch)
}

function saveVersion(recipeId: ThingId, number: number): void {
  const ingredients = [...FOODS, `food${number}`].map((food, line) =>
    testIngredient(`i${line}`, food),
  )
  const steps = FOODS.map((food, line) => testStep(`s${line}`, `Add the ${food} and stir well.`))
  const versionId = newId()
  const now = new Date().toISOString()
  const times = { created_at: now, updated_at: now, deleted_at: null }
  const row = { user_id: person.userId, recipe_id: recipeId, revision: 1, ...times }
  const version = testVersion({ title: `Recipe ${number}`, ingredients, steps })
  const selection = testSelection({ sourceRevisionId: versionId })
  person.rows.insert(recipe_records, { ...row, id: versionId, content: version })
  person.rows.insert(recipe_records, { ...row, id: newId(), content: selection })
}

async function openHome(page: Page): Promise<void> {
  await page.goto(server.url)
  await page.getByTestId('home-face').getByText('Library').click()
  await page.getByTestId('kind-tile-recipe').waitFor()
  await page.waitForTimeout(1000)
}

/** Runs in the page, so it can't use anything from this file. */
async function timeToFind({
  field,
  terms,
  found,
}: {
  field: string
  terms: string
  found: string
}): Promise<number> {
  const started = performance.now()
  document.querySelector<HTMLElement>(field)?.focus()
  document.execCommand('insertText', false, terms)
  while (!document.querySelector(found)) await new Promise(requestAnimationFrame)
  return performance.now() - started
}
