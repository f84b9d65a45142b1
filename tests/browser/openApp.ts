import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, inject, onTestFinished } from 'vitest'
import { launchChromium } from '../../scripts/chromium'
import { keepMessages } from './told'

/** An iPhone-sized screen that answers to touch. */
const PHONE: BrowserContextOptions = {
  viewport: { width: 393, height: 852 },
  deviceScaleFactor: 2,
  hasTouch: true,
  isMobile: true,
  // Each test starts with an empty browser, which would keep the whole app for offline use first.
  serviceWorkers: 'block',
}

/** Gives a test file its browser and an operation that opens the app on a phone of its own. */
export function useApp() {
  let browser: Browser
  beforeAll(async () => {
    browser = await launchChromium()
  })
  afterAll(() => browser.close())

  return async (path = '/', options: BrowserContextOptions = {}): Promise<AppPage> => {
    const baseURL = inject('appUrl')
    const context = await browser.newContext({ baseURL, ...PHONE, ...options })
    // Open pages go on working, and take the time of the tests that follow.
    onTestFinished(() => context.close())
    // Most pages download a library first, which takes a busy machine a while.
    context.setDefaultTimeout(120_000)
    await keepMessages(context)
    const page = await context.newPage()
    await slowDown(page)
    const errors: string[] = []
    page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
    page.on('pageerror', (error) => errors.push(error.message))
    await page.goto(path)
    return { page, expectNoErrors: () => expect(errors).toEqual([]) }
  }
}

/** `SLOW=4` makes pages four times slower, which brings out what only happens on slow phones. */
async function slowDown(page: Page): Promise<void> {
  const rate = Number(process.env.SLOW ?? 1)
  if (rate === 1) return
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setCPUThrottlingRate', { rate })
}

export type AppPage = { page: Page; expectNoErrors(): void }
