import { newId } from '../core/ids/recordId'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchChromium } from '../scripts/chromium'
import { noteOp, openTestAccount, type TestOp, thingOp } from '../server/operations/testAccount'
import { startTestServer } from '../server/testServer'
import { downloadLibrary } from './downloadLibrary'
import { timeToOpen } from './longList'
import { median } from './median'
import { reportRatio } from './reportRatio'

// Measures how much longer a person's page takes to open if many notes mention that person.

const PEOPLE = { Octavia: 1000, Ottoline: 10 }
const ROUNDS = 15

buildWeb(TEST_BUILD)
const server = await startTestServer({ appFolder: TEST_BUILD.folder })
const person = await openTestAccount(server, 'anna')
for (const [name, notes] of Object.entries(PEOPLE)) {
  const thingId = newId()
  await person.push(thingOp(thingId, { name, kind: 'person' }))
  for (let count = 0; count < notes; count += 10) {
    await person.push(...Array.from({ length: 10 }, () => notesNaming(name, thingId)).flat())
  }
}

const browser = await launchChromium()
const page = await browser.newPage({ baseURL: server.url })
await downloadLibrary(page, { server, person })
const times: number[][] = Object.keys(PEOPLE).map(() => [])
for (let round = 0; round < ROUNDS; round++) {
  for (const [index, name] of Object.keys(PEOPLE).entries()) {
    const button = `[role="link"][aria-label^="${name}. "]`
    await page.goto('/search')
    await page.getByRole('textbox', { name: 'Search' }).fill(name)
    await page.locator(button).waitFor()
    await page.waitForTimeout(500)
    const row = '[data-testid="saving-notes"]'
    times[index]?.push(await page.evaluate(timeToOpen, { button, row }))
  }
}
reportRatio(
  'the page of a person mentioned in 1,000 notes, against one mentioned in ten (goal: 2)',
  times.map(median),
)
await browser.close()
await server.stop()

function notesNaming(name: string, thingId: string): TestOp[] {
  const noteId = newId()
  return [
    noteOp(noteId, { content: `Lunch with ${name}, who knows the way`, source: 'text' }),
    { entity: 'item_entity', entityId: noteId, payload: { entityId: thingId } },
  ]
}
