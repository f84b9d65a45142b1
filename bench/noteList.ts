import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchProfile } from '../scripts/chromium'
import { downloadLibrary } from './downloadLibrary'
import type { LibrarySize } from './generateLibrary'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { serverWithLibrary } from './serverWithLibrary'

buildWeb(TEST_BUILD)
await measure('full', 50_000)
await measure('few-notes', 5000)

async function measure(size: LibrarySize, count: number): Promise<void> {
  const { server, person } = await serverWithLibrary(size, { appFolder: TEST_BUILD.folder })
  const profile = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
  const browser = await launchProfile(profile)
  const app = await browser.newPage()
  await downloadLibrary(app, { server, person })
  const bare = await browser.newPage()

  const opening: [number[], number[]] = [[], []]
  const scrolling: [number[], number[]] = [[], []]
  for (let round = 0; round < 10; round++) {
    await app.bringToFront()
    await app.goto(server.url)
    await app.getByTestId('see-all-notes').waitFor()
    await app.waitForTimeout(1000)
    opening[0].push(await app.evaluate(timeToOpen, ['see-all-notes', 'note-row-']))
    scrolling[0].push(await timeToScroll(app))
    await bare.bringToFront()
    await bare.goto(`${server.url}/dev/open-bare-list?count=${count}`)
    await bare.getByTestId('open-list').waitFor()
    await bare.waitForTimeout(1000)
    opening[1].push(await bare.evaluate(timeToOpen, ['open-list', 'Row ']))
    scrolling[1].push(await timeToScroll(bare))
  }
  const against = `with ${count} notes, against as many bare rows (goal: 1.5)`
  reportRatio(`opening the list of all notes ${against}`, opening.map(median))
  reportRatio(`a frame of fast scrolling through it ${against}`, scrolling.map(median))

  await browser.close()
  await rm(profile, { recursive: true })
  await server.stop()
}

async function timeToScroll(page: Page): Promise<number> {
  // Until the rest of the rows has come.
  await page.waitForTimeout(1500)
  return page.evaluate(timeOfFrame)
}

// These run in the page, which knows nothing that stands around them.

async function timeToOpen([button, row]: string[]): Promise<number> {
  const started = performance.now()
  document.querySelector<HTMLElement>(`[data-testid="${button}"]`)?.click()
  while (!document.querySelector(`[data-testid^="${row}"]`))
    await new Promise(requestAnimationFrame)
  return performance.now() - started
}

async function timeOfFrame(): Promise<number> {
  const scrollers = [...document.querySelectorAll('*')].filter(
    (element) => element.scrollHeight > 10 * element.clientHeight && element.clientHeight > 300,
  )
  const list = scrollers.at(-1)
  if (!list) throw new Error('There is no long list.')
  const started = performance.now()
  for (let frame = 0; frame < 120; frame++) {
    list.scrollTop += 400
    await new Promise(requestAnimationFrame)
  }
  return (performance.now() - started) / 120
}
