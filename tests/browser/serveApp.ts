import type { TestProject } from 'vitest/node'
import { buildWeb, TEST_BUILD } from '../../scripts/buildWeb'
import { prepareChromium } from '../../scripts/chromium'
import { startTestServer } from '../../server/testServer'

declare module 'vitest' {
  export interface ProvidedContext {
    appUrl: string
  }
}

/** Runs once, before all browser tests. */
export default async function serveApp(project: TestProject) {
  await prepareChromium()
  buildWeb(TEST_BUILD)
  // With the sample library, the app shows sign-up codes.
  const server = await startTestServer({ appFolder: TEST_BUILD.folder, sample: true })
  project.provide('appUrl', server.url)
  return server.stop
}
