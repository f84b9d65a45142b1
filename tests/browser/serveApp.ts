import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestProject } from 'vitest/node'
import { buildWeb, TEST_BUILD } from '../../scripts/buildWeb'
import { startServer } from '../../server/startServer'

declare module 'vitest' {
  export interface ProvidedContext {
    appUrl: string
  }
}

/** Builds the app with its developer pages and serves it, with an empty server behind it. */
export default async function serveApp(project: TestProject) {
  buildWeb(TEST_BUILD)
  const dataFolder = mkdtempSync(join(tmpdir(), 'fendles-test-'))
  const server = await startServer({ port: 0, dataFolder, appFolder: TEST_BUILD.folder })
  project.provide('appUrl', server.url)
  return async () => {
    await server.stop()
    rmSync(dataFolder, { recursive: true, force: true })
  }
}
