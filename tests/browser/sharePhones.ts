import type { Page } from 'playwright-core'
import { onTestFinished, vi } from 'vitest'
import { forgetMessages } from './appMessages'
import { PHONE, type Phone, startPhone } from './openApp'

/** Phones that earlier tests of the same test file have left open. */
const free: Phone[] = []

/** Call this after the last test of a file that uses `openHomeOf`, and before each test that needs an unused phone. */
export async function stopFreePhones(): Promise<void> {
  for (const phone of free.splice(0)) await phone.stop()
}

/**
 * The tests of a file share phones, because starting a browser and loading the app takes most of a short test's
 * processor time. So a test reuses the app that an earlier test has left open, and only signs in another person. If
 * that person used the phone before, it still has their settings.
 */
export async function openHomeOf(signInAddress: string): Promise<Page> {
  const { origin } = new URL(signInAddress)
  const index = free.findIndex(({ page }) => page.url().startsWith(origin))
  const used = index >= 0 ? free.splice(index, 1)[0] : undefined
  const phone = used ?? (await startPhone({ baseURL: origin }))
  const { page } = phone
  let canReset = async () => false
  onTestFinished(async ({ task }) => {
    const hasPassed = task.result?.state === 'pass'
    if (hasPassed && (await canReset())) {
      await reset(page)
      free.push(phone)
    } else await phone.stop()
    if (!hasPassed) await stopFreePhones()
  })
  if (used) await switchPerson(page, signInAddress)
  else await page.goto(signInAddress)
  await page.getByTestId('home').waitFor()
  canReset = watchChanges(page)
  return page
}

/**
 * Returns a function that tells whether a later test can use the phone: the library must still be
 * open, and `reset` must be able to undo what the test has done to the browser.
 */
function watchChanges(page: Page): () => Promise<boolean> {
  const context = page.context()
  const changes = [
    vi.spyOn(context, 'addInitScript'),
    vi.spyOn(context, 'newPage'),
    vi.spyOn(context.clock, 'install'),
    vi.spyOn(context.clock, 'setFixedTime'),
    vi.spyOn(context.clock, 'setSystemTime'),
    vi.spyOn(page, 'addInitScript'),
    vi.spyOn(page, 'addStyleTag'),
  ]
  return async () =>
    !page.isClosed() &&
    changes.every(({ mock }) => mock.calls.length === 0) &&
    // Only exists while a library is open.
    (await page.getByTestId('editor-layer').count()) > 0
}

async function reset(page: Page): Promise<void> {
  const context = page.context()
  await context.unrouteAll()
  await context.clearPermissions()
  await context.setOffline(false)
  await page.unrouteAll()
  await page.emulateMedia({ colorScheme: null, reducedMotion: null })
  await page.setViewportSize(PHONE.viewport)
}

async function switchPerson(page: Page, address: string): Promise<void> {
  const dialogs = page.getByRole('dialog').or(page.getByRole('alertdialog'))
  if ((await dialogs.count()) > 0) await page.goto(address)
  else await visitAboveMenus(page, address)
  // Press a key, because the app ignores the second tap of a double tap, and the last test may just have tapped in the
  // same place.
  await page.getByRole('button', { name: 'Switch', exact: true }).press('Enter')
  await page.waitForURL(({ pathname }) => pathname === '/')
  const discard = page.getByRole('button', { name: /^Delete .+ and continue$/ })
  await page.getByTestId('home').or(discard).waitFor()
  // The last test has left something unfinished.
  if (await discard.isVisible()) await discard.click()
  await forgetMessages(page)
}

/** Opens another page even if a menu is open. (`visit` would only close the menu.) */
function visitAboveMenus(page: Page, address: string): Promise<void> {
  return page.evaluate(async (address) => {
    // If the last test has closed a menu with `visit`, the app ignores the next page change. So the
    // first change only leads to the page that is already open.
    for (const url of [location.href, address]) {
      // The app only notices a new address when the browser goes back to it.
      history.pushState(null, '', url)
      history.pushState(null, '', url)
      await navigation.back().finished
    }
  }, address)
}
