import type { BrowserContext, Page } from 'playwright-core'
import { median } from './median'
import { reportRatio } from './reportRatio'

type LongList = {
  name: string
  /** The page with the button that opens the list. */
  url: string
  button: string
  row: string
  count: number
}

/** Compares opening and scrolling a long list of the app with a bare list of `count` rows. */
export async function compareWithBareList(browser: BrowserContext, list: LongList): Promise<void> {
  const { name, url, button, row, count } = list
  const bareList = { button: '[data-testid="open-list"]', row: '[data-testid^="Row "]' }
  const bareUrl = new URL(`/dev/open-bare-list?count=${count}`, url).href
  const [app, bare] = [await browser.newPage(), await browser.newPage()]
  const opening: [number[], number[]] = [[], []]
  const scrolling: [number[], number[]] = [[], []]
  for (let round = 0; round < 10; round++) {
    for (const [index, page] of [app, bare].entries()) {
      const selectors = page === app ? { button, row } : bareList
      await page.bringToFront()
      await page.goto(page === app ? url : bareUrl)
      await page.locator(selectors.button).waitFor()
      await page.waitForTimeout(1000)
      opening[index]?.push(await page.evaluate(timeToOpen, selectors))
      scrolling[index]?.push(await timeToScroll(page))
    }
  }
  for (const page of [app, bare]) await page.close()
  const against = `against ${count} bare rows (goal: 1.5)`
  reportRatio(`opening ${name}, ${against}`, opening.map(median))
  reportRatio(`a frame of fast scrolling through ${name}, ${against}`, scrolling.map(median))
}

export async function timeToScroll(page: Page): Promise<number> {
  // The first rows appear before the rest has been read. Wait until the list is long.
  const list = await page.waitForFunction(findLongList)
  await page.waitForTimeout(1500)
  return page.evaluate(timeOfFrame, list)
}

// The functions below run in the page, so they can't use anything from this file.

export async function timeToOpen({
  button,
  row,
}: {
  button: string
  row: string
}): Promise<number> {
  const started = performance.now()
  document.querySelector<HTMLElement>(button)?.click()
  while (!document.querySelector(row)) await new Promise(requestAnimationFrame)
  return performance.now() - started
}

function findLongList(): Element | undefined {
  const scrollers = [...document.querySelectorAll('*')].filter((element) => {
    const { left, width } = element.getBoundingClientRect()
    const isInView = left >= 0 && left + width <= innerWidth
    return (
      isInView && element.clientHeight > 300 && element.scrollHeight > 10 * element.clientHeight
    )
  })
  return scrollers.at(-1)
}

async function timeOfFrame(list: Element | undefined): Promise<number> {
  if (!list) throw new Error('The page shows no long list.')
  const started = performance.now()
  for (let frame = 0; frame < 120; frame++) {
    list.scrollTop += 400
    await new Promise(requestAnimationFrame)
  }
  return (performance.now() - started) / 120
}
