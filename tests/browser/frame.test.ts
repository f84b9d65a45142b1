import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './openApp'
import { expectTold } from './told'

/** Drags the content under the finger, which lifts only after `whileHeld`. */
async function drag(page: Page, distance: number, whileHeld = async () => {}) {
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
  // A finger that has come to rest leaves the content where it is.
  await page.waitForTimeout(150)
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  // On a busy machine the content still catches up with the finger.
  await rested
}

test('title and tabs follow the finger away, and come back', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame')
  const title = page.getByRole('heading', { name: 'Home', level: 1 })
  const tab = page.getByRole('tab', { name: 'Fendles', exact: true })
  const top = async () => (await title.boundingBox())?.y ?? 0
  await tab.waitFor()
  const shown = await top()

  await drag(page, 110, () => expect.poll(top).toBeLessThan(shown))
  // Partly hidden, they go to the nearer end once the finger has lifted.
  await expect.poll(top).toBe(shown)
  await drag(page, 400)
  await expect.poll(top).toBeLessThan(-30)
  // Nothing is left of the tabs that would take the touches of the content behind them.
  await tab.waitFor({ state: 'hidden' })
  await drag(page, -80)
  await expect.poll(top).toBe(shown)

  await drag(page, 400)
  await expect.poll(top).toBeLessThan(-30)
  await page.getByRole('button', { name: 'Search' }).focus()
  await expect.poll(top).toBe(shown)
  expectNoErrors()
})

test('the app follows the device between light and dark, also while it draws', async () => {
  const { page } = await openApp('about:blank')
  // Chromium tells of no change that was read before, and what draws reads it.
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
  const ground = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor)
  const light = await ground()
  for (let times = 0; times < 5; times += 1) {
    await page.emulateMedia({ colorScheme: 'dark' })
    await expect.poll(ground).not.toBe(light)
    await page.emulateMedia({ colorScheme: 'light' })
    await expect.poll(ground).toBe(light)
  }
})

test('a tab that cannot be drawn leaves the others, and can be tried again', async () => {
  const { page } = await openApp('/dev/frame')
  await page.getByText('Fail to draw').tap()
  await page.getByText('Home could not be drawn.').waitFor()
  await page.getByRole('tab', { name: 'Calendar' }).tap()
  await page.getByRole('heading', { name: 'Calendar' }).waitFor()
  await page.getByRole('tab', { name: 'Home' }).tap()
  await page.getByRole('button', { name: 'Try again' }).tap()
  await page.getByRole('heading', { name: 'Home' }).waitFor()
})

test('the capture doors open, close and lead on', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame')
  const door = page.getByRole('button', { name: 'New event' })
  await page.getByRole('button', { name: 'Add' }).tap()
  await door.waitFor()
  await page.keyboard.press('Escape')
  await door.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Add' }).tap()
  await door.tap()
  await expectTold(page, 'New event')
  expectNoErrors()
})

test('a page opened by its address goes back to where it belongs', async () => {
  const { page, expectNoErrors } = await openApp('/dev/frame-page')
  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('heading', { name: 'Home' }).waitFor()
  expectNoErrors()
})
