import { newId } from '../core/ids/recordId'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { noteOp, openTestAccount, thingOp } from '../server/operations/testAccount'
import { startTestServer } from '../server/testServer'
import { browserWithLibrary } from './browserWithLibrary'
import { timeToOpen } from './longList'
import { median } from './median'
import { reportRatio } from './reportRatio'

// Measures how much slower a map of 10,000 places is than a map of ten. Reading the places doesn't
// count, because the app does that before the map opens (`readPlacesAhead`).

const PEOPLE = { anna: 10_000, ben: 10 }
const BATCH = 100
const ROUNDS = 10

buildWeb(TEST_BUILD)
const server = await startTestServer({ appFolder: TEST_BUILD.folder })
const libraries = await Promise.all(
  Object.entries(PEOPLE).map(([name, count]) => open(name, count)),
)
const opening = libraries.map((): number[] => [])
const moving = libraries.map((): number[] => [])
for (let round = 0; round < ROUNDS; round++) {
  for (const [index, { app: page }] of libraries.entries()) {
    await page.bringToFront()
    await page.goto(server.url)
    const parts = { button: '[data-testid="tab-map"]', row: '.leaflet-marker-icon' }
    await page.locator(parts.button).waitFor()
    await page.waitForTimeout(1000)
    opening[index]?.push(await page.evaluate(timeToOpen, parts))
    await page.waitForTimeout(1000)
    moving[index]?.push(await page.evaluate(timeOfFrame))
  }
}
const against = 'with 10,000 places, against ten (goal: 1.5)'
reportRatio(`opening the map ${against}`, opening.map(median))
reportRatio(`a frame of moving the map ${against}`, moving.map(median))
for (const { close } of libraries) await close()
await server.stop()

async function open(name: string, count: number) {
  const person = await openTestAccount(server, name)
  await person.push(noteOp(newId(), { content: 'Where to go', source: 'text' }))
  for (let first = 0; first < count; first += BATCH) {
    const places = Array.from({ length: Math.min(BATCH, count) }, (_, index) =>
      placeOp(first + index),
    )
    await person.push(...places)
  }
  return browserWithLibrary({ server, person })
}

/** Most places are in and around one town. */
function placeOp(index: number) {
  const spread = index % 10 === 0 ? 40 : 0.3
  const lat = 45 + spread * Math.sin(index * 1.7)
  const lng = 9 + spread * Math.cos(index * 2.3)
  return thingOp(newId(), { kind: 'place', name: `Place ${index}`, lat, lng })
}

/** Runs in the page. Zooms in and out again and again, so that pins are split up and grouped. */
async function timeOfFrame(): Promise<number> {
  const map = document.querySelector('.leaflet-container')
  const started = performance.now()
  for (let frame = 0; frame < 120; frame++) {
    if (frame % 30 === 0) {
      const deltaY = frame % 60 === 0 ? -120 : 120
      map?.dispatchEvent(new WheelEvent('wheel', { deltaY, clientX: 200, clientY: 300 }))
    }
    await new Promise(requestAnimationFrame)
  }
  return (performance.now() - started) / 120
}
