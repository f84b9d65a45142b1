import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import chromium from '@sparticuz/chromium'
import {
  type Browser,
  type BrowserContext,
  type LaunchOptions,
  chromium as playwright,
} from 'playwright-core'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const MAC_CHROME = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'

/** The machine's own browser where it has one, else the one inside our dependencies (Linux only). */
export async function launchChromium(): Promise<Browser> {
  return playwright.launch(await launchOptions())
}

/**
 * The same with a profile in `folder`, as people have it. Every page of the other one is private,
 * and private pages write their files many times more slowly.
 */
export async function launchProfile(folder: string): Promise<BrowserContext> {
  return playwright.launchPersistentContext(folder, await launchOptions())
}

async function launchOptions(): Promise<LaunchOptions> {
  const installed = process.env.CHROMIUM_PATH ?? findInstalled()
  if (installed) return { executablePath: installed }
  return {
    executablePath: await chromium.executablePath(),
    args: chromium.args.filter((flag) => !flag.startsWith('--headless')),
  }
}

function findInstalled(): string | undefined {
  const path: string = process.env.PATH ?? ''
  const candidates = path
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [...candidates, MAC_CHROME].find(existsSync)
}
