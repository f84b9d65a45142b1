import type { Page } from 'playwright-core'
import { afterAll, beforeAll, onTestFinished, vi } from 'vitest'
import { type Phone, startPhone } from './openApp'
import { forgetMessages } from './told'

/** Phones that can be used by the next test. Null if the tests of this file don't share phones. */
let free: Phone[] | null = null

/**
 * Lets the tests of a file share phones, because starting a browser and loading the app takes most of a short test's
 * processor time. Instead, a test signs in its person in the app that an earlier test has left open.
 *
 * A test still gets a new browser after a failed test, and after one that ended in a dialog or called a function
 * listed in `watchChanges`, such as changing the clock. If the same person used the phone in an earlier test, it still
 * has their settings, so don't share phones in a file where that matters.
 */
export function sharePhones(): void {
  beforeAll(() => {
    free = []
  })
  afterAll(async () => {
    await stopFreePhones()
    free = null
  })
}

async function stopFreePhones(): Promise<void> {
  for (const phone of free?.splice(0) ?? []) await phone.stop()
}

/** Opens the home screen of a person on a phone, with a one-time address that signs them in. */
export async function openHomeOf(address: string): Promise<Page> {
  const used = free?.pop()
  const phone = used ?? (await startPhone({ baseURL: new URL(address).origin }))
  const { page } = phone
  let isUnchanged = async () => false
  onTestFinished(async ({ task }) => {
    const hasPassed = task.result?.state === 'pass'
    if (free && hasPassed && (await isUnchanged())) free.push(phone)
    else await phone.stop()
    if (!hasPassed) await stopFreePhones()
  })
  if (used) await switchPerson(page, address)
  else await page.goto(address)
  // Visible once the library is open.
  await page.getByTestId('home').waitFor()
  isUnchanged = watchChanges(page)
  return page
}

async function switchPerson(page: Page, address: string): Promise<void> {
  await page.evaluate(async (address) => {
    // Unlike `visit`, this leaves the page even if a menu is open. After a menu was closed by `visit`, the app ignores
    // the next page change, so the first one only leads to the current page.
    for (const url of [location.href, address]) {
      history.pushState(null, '', url)
      history.pushState(null, '', url)
      await navigation.back().finished
    }
  }, address)
  await page.getByRole('button', { name: 'Switch', exact: true }).click()
  await page.waitForURL(({ pathname }) => pathname === '/')
  const discard = page.getByRole('button', { name: /^Delete .+ and continue$/ })
  await page.getByTestId('home').or(discard).waitFor()
  // The last test has left something unfinished.
  if (await discard.isVisible()) await discard.click()
  await forgetMessages(page)
}

/** Returns whether the test has only used the app, and done nothing that a later test would notice. */
function watchChanges(page: Page): () => Promise<boolean> {
  const context = page.context()
  const changes = [
    vi.spyOn(context, 'addInitScript'),
    vi.spyOn(context, 'grantPermissions'),
    vi.spyOn(context, 'newPage'),
    vi.spyOn(context, 'route'),
    vi.spyOn(context, 'setOffline'),
    vi.spyOn(context.clock, 'install'),
    vi.spyOn(context.clock, 'setFixedTime'),
    vi.spyOn(context.clock, 'setSystemTime'),
    vi.spyOn(page, 'addInitScript'),
    vi.spyOn(page, 'emulateMedia'),
    vi.spyOn(page, 'goto'),
    // Tests reload to see what the phone has stored.
    vi.spyOn(page, 'reload'),
    vi.spyOn(page, 'route'),
    vi.spyOn(page, 'setViewportSize'),
  ]
  const dialogs = page.getByRole('dialog').or(page.getByRole('alertdialog'))
  return async () =>
    !page.isClosed() &&
    changes.every(({ mock }) => mock.calls.length === 0) &&
    (await dialogs.count()) === 0
}
