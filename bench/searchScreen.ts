import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { browserWithLibrary } from './browserWithLibrary'
import type { LibrarySize } from './generateLibrary'
import { median } from './median'
import { reportRatio } from './reportRatio'
import { serverWithLibrary } from './serverWithLibrary'

// On a quiet machine, the goal is to draw the results 60 ms after a letter with 5,000 notes, and 90 ms with 50,000.
// The bare page only repeats what is typed, which shows how busy the machine is.

const BARE_PAGE = `<input oninput="count.textContent = 'Notes · ' + value"><h2 id="count"></h2>`

buildWeb(TEST_BUILD)
await measure('few-notes', '5,000')
await measure('full', '50,000')

async function measure(size: LibrarySize, notes: string): Promise<void> {
  const { server, person } = await serverWithLibrary(size, { appFolder: TEST_BUILD.folder })
  const { browser, app, close } = await browserWithLibrary({ server, person })
  // The first search waits for the index, which is built after the download.
  await app.goto(`${server.url}/search?q=tomato`)
  await app.getByRole('heading', { name: 'Notes · ' }).waitFor({ timeout: 300_000 })
  const bare = await browser.newPage()
  await bare.setContent(BARE_PAGE)
  const times: [number[], number[]] = [[], []]
  for (let round = 0; round < 20; round++) {
    for (const [index, page] of [app, bare].entries()) {
      await page.bringToFront()
      const field = page.locator('input')
      await field.fill('')
      await field.focus()
      for (const letter of 'to') {
        // Let the page finish what the previous letter started.
        await page.waitForTimeout(500)
        times[index]?.push(await page.evaluate(timeToResults, letter))
      }
    }
  }
  reportRatio(
    `from a letter to its drawn results with ${notes} notes, against a bare page`,
    times.map(median),
  )
  await close()
  await server.stop()
}

/**
 * Types a letter, which must change the number of notes found. Runs in the page, so it can't use anything from this
 * file or contain named functions.
 */
async function timeToResults(letter: string): Promise<number> {
  const heading = 'string(//h2[starts-with(., "Notes · ")])'
  const before = document.evaluate(heading, document).stringValue
  const started = performance.now()
  document.execCommand('insertText', false, letter)
  while (document.evaluate(heading, document).stringValue === before) {
    await new Promise(requestAnimationFrame)
  }
  // The browser draws the frame first.
  await new Promise((resolve) => setTimeout(resolve))
  return performance.now() - started
}
