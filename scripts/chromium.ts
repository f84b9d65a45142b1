import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import chromium from '@sparticuz/chromium'
import { type Browser, chromium as playwright } from 'playwright-core'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const MAC_CHROME = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'

/** The machine's own browser where it has one, else the one inside our dependencies (Linux only). */
export async function launchChromium(): Promise<Browser> {
  const installed = process.env.CHROMIUM_PATH ?? findInstalled()
  if (installed) return playwright.launch({ executablePath: installed })
  return playwright.launch({
    executablePath: await chromium.executablePath(),
    args: chromium.args.filter((flag) => !flag.startsWith('--headless')),
  })
}

function findInstalled(): string | undefined {
  const path: string = process.env.PATH ?? ''
  const candidates = path
    .split(delimiter)
    .flatMap((folder) => NAMES.map((name) => join(folder, name)))
  return [...candidates, MAC_CHROME].find(existsSync)
}
