import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { launchProfile } from '../scripts/chromium'
import type { TestPerson, TestServer } from '../server/testServer'
import { downloadLibrary } from './downloadLibrary'

/** Opens a browser that has already downloaded the person's library, as if they used the app every day. */
export async function browserWithLibrary(library: {
  server: TestServer
  person: TestPerson
}): Promise<{ browser: BrowserContext; app: Page; close(): Promise<void> }> {
  const profile = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
  const browser = await launchProfile(profile)
  const app = await browser.newPage()
  await downloadLibrary(app, library)
  return {
    browser,
    app,
    async close() {
      await browser.close()
      await rm(profile, { recursive: true })
    },
  }
}
