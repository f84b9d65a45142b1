import { isoNow } from '../core/dates/rowTime'
import { newId, type ThingId } from '../core/ids/recordId'
import { wholeBatch } from '../core/recipes/records/recipeServings'
import type { RecipeRecordContent } from '../core/recipes/records/recordContents'
import {
  testAmount,
  testFood,
  testIngredient,
  testSession,
  testStep,
  testVersion,
} from '../core/recipes/records/testRecords'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchChromium } from '../scripts/chromium'
import { noteOp, openTestAccount, thingOp } from '../server/operations/testAccount'
import { writeRecipeRecord } from '../server/recipes/recipeRecords'
import { startTestServer } from '../server/testServer'
import { downloadLibrary } from './downloadLibrary'
import { median } from './median'
import { reportRatio } from './reportRatio'

// Measures how long cooking mode takes to show the next or previous step. Compares a recipe that
// has many finished cooking sessions with one that has none.

const FINISHED_SESSIONS = [50, 0]
const ROUNDS = 8
const STEPS = 16

buildWeb(TEST_BUILD)
const server = await startTestServer({ appFolder: TEST_BUILD.folder })
const person = await openTestAccount(server, 'anna')
await person.push(noteOp(newId(), { content: 'What to cook', source: 'text' }))
const recipes: ThingId[] = []
for (const count of FINISHED_SESSIONS) recipes.push(await saveRecipe(count))

const browser = await launchChromium()
const page = await browser.newPage({ baseURL: server.url })
await downloadLibrary(page, { server, person })
const times: number[][] = recipes.map(() => [])
for (let round = 0; round < ROUNDS; round++) {
  for (const [index, recipeId] of recipes.entries()) {
    await page.goto(`/cook/${recipeId}`)
    const counter = page.getByTestId('cook-counter')
    await counter.waitFor()
    await page.waitForTimeout(1000)
    // Cooking mode opens about where the last round ended, so every other round goes backwards.
    const stepsBack = Number.parseInt((await counter.textContent()) ?? '', 10) - 1
    const way =
      stepsBack > 0
        ? { button: 'cook-back', steps: stepsBack }
        : { button: 'cook-next', steps: STEPS - 1 }
    times[index]?.push(...(await page.evaluate(timesOfSteps, way)))
    await page.waitForTimeout(500)
  }
}
reportRatio(
  'a step while cooking, with 50 finished cooking sessions against none (goal: 1.2)',
  times.map(median),
)
await browser.close()
await server.stop()

async function saveRecipe(finishedSessions: number): Promise<ThingId> {
  const recipeId = newId()
  await person.push(thingOp(recipeId, { name: 'Stew', kind: 'recipe' }))
  const write = (content: RecipeRecordContent, id: string = newId()) =>
    writeRecipeRecord({ rows: person.rows, now: isoNow() }, recipeId, { id, content })

  const ids = Array.from({ length: STEPS }, (_, index) => `line-${index}`)
  const ingredients = ids.map((id) => testIngredient(id, 'carrots', testAmount('200 g', 200, 'g')))
  const steps = ids.map((id) => testStep(id, 'Chop the carrots and add them to the pot.'))
  const version = newId()
  write(testVersion({ ingredients, steps }), version)
  write(wholeBatch(version, 4))
  const foodSnapshots = ids.map((ingredientId) => {
    return { ingredientId, evidence: testFood({ ingredientId }), measurement: null }
  })
  for (let session = 0; session < finishedSessions; session++) {
    const finishedAt = isoNow()
    write(testSession({ sourceRevisionId: version, finishedAt, foodSnapshots }))
  }
  return recipeId
}

/** Runs in the page, so it can't use anything from this file. */
async function timesOfSteps({ button, steps }: { button: string; steps: number }) {
  const counter = document.querySelector('[data-testid="cook-counter"]')
  const taken: number[] = []
  for (let step = 0; step < steps; step++) {
    const before = counter?.textContent
    const started = performance.now()
    document.querySelector<HTMLElement>(`[data-testid="${button}"]`)?.click()
    while (counter?.textContent === before) await new Promise(requestAnimationFrame)
    taken.push(performance.now() - started)
    // Leave the app time to save the step, as people do while they read it.
    await new Promise((resolve) => setTimeout(resolve, 150))
  }
  return taken
}
