import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, inject, onTestFinished } from 'vitest'
import { launchTestProfile, type ProfileOptions } from '../../scripts/chromium'
import { recordMessages } from './appMessages'

export const PHONE = {
  viewport: { width: 393, height: 852 },
  // Phones have two or three. Drawing so many pixels would take a tenth of the test run.
  deviceScaleFactor: 1,
  hasTouch: true,
  isMobile: true,
  // Every browser starts with an empty profile, so a service worker would first download the whole app for offline
  // use.
  serviceWorkers: 'block',
} satisfies BrowserContextOptions

export async function openApp(path = '/', options: ProfileOptions = {}): Promise<AppPage> {
  const phone = await startPhone(options)
  onTestFinished(phone.stop)
  return load(phone.page, path)
}

/**
 * Opens the app in one browser for all tests of a file, so that the browser starts and compiles the app only once.
 * Use it only for pages that save nothing on the device.
 */
export function useOnePhone(): (path: string) => Promise<AppPage> {
  let phone: Phone
  beforeAll(async () => {
    phone = await startPhone()
  })
  afterAll(() => phone.stop())
  return (path) => load(phone.page, path)
}

export type Phone = { page: Page; stop(): Promise<void> }

export async function startPhone(options: ProfileOptions = {}): Promise<Phone> {
  const baseURL = inject('appUrl')
  const profile = mkdtempSync(join(tmpdir(), 'fendles-profile-'))
  const context = await launchTestProfile(profile, { baseURL, ...PHONE, ...options })
  // Pages left open would keep running and slow down the tests that follow.
  const stop = async () => {
    await context.close()
    rmSync(profile, { recursive: true, force: true, maxRetries: 5 })
  }
  // Most pages first download a library, which takes a while on a busy machine.
  context.setDefaultTimeout(120_000)
  await recordMessages(context)
  const page = context.pages()[0] ?? (await context.newPage())
  await slowDown(page)
  return { page, stop }
}

async function load(page: Page, path: string): Promise<AppPage> {
  const errors: string[] = []
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
  page.on('pageerror', (error) => errors.push(error.message))
  await page.goto(path)
  return { page, expectNoErrors: () => expect(errors).toEqual([]) }
}

/** `SLOW=4` makes pages four times slower, to find faults that only happen on slow phones. */
async function slowDown(page: Page): Promise<void> {
  const rate = Number(process.env.SLOW ?? 1)
  if (rate === 1) return
  const tools = await page.context().newCDPSession(page)
  await tools.send('Emulation.setCPUThrottlingRate', { rate })
}

export type AppPage = { page: Page; expectNoErrors(): void }
