import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { openApp } from './openApp'

async function scrollByTouch(page: Page, distance: number, whileHeld = async () => {}) {
  const rested = page.evaluate(
    () => new Promise<void>((done) => document.addEventListener('scrollend', () => done(), true)),
  )
  const phone = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', y: number) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: 200, y }] })
  await touch('touchStart', 600)
  for (let step = 1; step <= 10; step += 1) {
    await touch('touchMove', 600 - (distance * step) / 10)
    await page.waitForTimeout(20)
  }
  await whileHeld()
  // Hold the finger still before lifting it, so that the content doesn't keep gliding.
  await page.waitForTimeout(150)
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // On a busy machine, the content may still be moving.
  await rested
}

test('hides the title and tabs when scrolling down, and shows them when scrolling up', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame')
  const title = page.getByRole('heading', { name: 'Home', level: 1 })
  const tab = page.getByRole('tab', { name: 'Fendles', exact: true })
  const top = async () => (await title.boundingBox())?.y ?? 0
  await tab.waitFor()
  const visibleTop = await top()

  await scrollByTouch(page, 110, () => expect.poll(top).toBeLessThan(visibleTop))
  // Bars that are less than half hidden slide back when the finger is lifted.
  await expect.poll(top).toBe(visibleTop)
  await scrollByTouch(page, 400)
  await expect.poll(top).toBeLessThan(-30)
  // The hidden tabs must not receive touches that are meant for the content behind them.
  await tab.waitFor({ state: 'hidden' })
  await scrollByTouch(page, -80)
  await expect.poll(top).toBe(visibleTop)

  await scrollByTouch(page, 400)
  await expect.poll(top).toBeLessThan(-30)
  await page.getByRole('button', { name: 'Search' }).focus()
  await expect.poll(top).toBe(visibleTop)
  expectNoErrors()
})

test('follows the device’s light or dark mode even if Chromium sends no change event', async () => {
  const { page } = await openApp('about:blank')
  // Chromium sends no change event if a script has already read the new value of the media query.
  // The app sometimes does that while rendering, so this test reads all queries constantly.
  await page.addInitScript(() => {
    const matches = Object.getOwnPropertyDescriptor(MediaQueryList.prototype, 'matches')
    const queries = new Set<MediaQueryList>()
    const get = function (this: MediaQueryList) {
      queries.add(this)
      return matches?.get?.call(this)
    }
    Object.defineProperty(MediaQueryList.prototype, 'matches', { get })
    setInterval(() => {
      for (const query of queries) matches?.get?.call(query)
    })
  })
  await page.goto('/dev/frame')
  await page.getByRole('heading', { name: 'Home', level: 1 }).waitFor()
  const background = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor)
  const light = await background()
  for (let times = 0; times < 5; times += 1) {
    await page.emulateMedia({ colorScheme: 'dark' })
    await expect.poll(background).not.toBe(light)
    await page.emulateMedia({ colorScheme: 'light' })
    await expect.poll(background).toBe(light)
  }
})

test('keeps the other tabs usable if one can’t be rendered, and offers to try again', async () => {
  const { page } = await openApp('/dev/frame')
  await page.getByText('Fail to draw').tap()
  await page.getByText('Home could not be drawn.').waitFor()
  await page.getByRole('tab', { name: 'Calendar' }).tap()
  await page.getByRole('heading', { name: 'Calendar' }).waitFor()
  await page.getByRole('tab', { name: 'Home' }).tap()
  await page.getByRole('button', { name: 'Try again' }).tap()
  await page.getByRole('heading', { name: 'Home' }).waitFor()
})

test('opens and closes the menu of the “Add” button', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame')
  const door = page.getByRole('button', { name: 'New event' })
  await page.getByRole('button', { name: 'Add' }).tap()
  await door.waitFor()
  await page.keyboard.press('Escape')
  await door.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Add' }).tap()
  await door.tap()
  await expectMessage(page, 'New event')
  expectNoErrors()
})

test('goes back to the parent page from a page opened by its address', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame-page')
  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  expectNoErrors()
})
