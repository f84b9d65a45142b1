import { globSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

const ROUTES = join(import.meta.dirname, '../../app/routes/(library)')

/** All pages that need no id, and a day of the calendar. */
const pages = [
  ...globSync('**/*.tsx', { cwd: ROUTES, exclude: ['dev'] })
    .filter((file) => !/\[|_layout/.test(file))
    .map((file) => `/${file.replace('(tabs)/', '').replace(/(?:\/?index)?\.tsx$/, '')}`),
  '/calendar/day/2026-03-02',
]

/** Enough to get past the header of each page. */
const TABS = 12

/** As on a computer at a zoom of 400%. A phone held sideways is hardly higher. */
const LOW = { width: 320, height: 256 }

test('in a low window, every page shows the control that Tab reaches', async () => {
  const page = await openSample()
  await page.setViewportSize(LOW)
  for (const address of pages) {
    await visit(page, address)
    await isDrawn(page)
    for (let tabs = 0; tabs < TABS; tabs += 1) {
      await page.keyboard.press('Tab')
      await expect.poll(() => coveredControl(page), { message: address }).toBeNull()
    }
  }
})

/** Waits until the page has loaded, because what appears above a control moves it. */
function isDrawn(page: Page): Promise<void> {
  return page.evaluate(
    () =>
      new Promise((resolve) => {
        let quiet = setTimeout(resolve, 200)
        new MutationObserver(() => {
          clearTimeout(quiet)
          quiet = setTimeout(resolve, 200)
        }).observe(document.body, { childList: true, subtree: true })
      }),
  )
}

/** The name of the focused control if something covers its middle. */
function coveredControl(page: Page): Promise<string | null> {
  return page.evaluate(() => {
    const control = document.activeElement
    if (!control || control === document.body) return null
    const { x, y, width, height } = control.getBoundingClientRect()
    // Browsers also focus lists and texts that are higher than the window.
    if (height > innerHeight / 2) return null
    const shown = document.elementFromPoint(x + width / 2, y + height / 2)
    const isShown = shown !== null && (control.contains(shown) || shown.contains(control))
    return isShown ? null : (control.ariaLabel ?? control.textContent)
  })
}
