import type { Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { makeSampleLibrary } from '../../server/sample/sampleLibrary'
import { startTestServer, type TestServer } from '../../server/testServer'
import { oneTimeAddress } from './oneTimeAddress'
import { useApp } from './openApp'

/** Gives a test file a server of its own, and an operation that opens a new sample library there. */
export function useSample() {
  const openApp = useApp()
  let server: TestServer
  beforeAll(async () => {
    server = await startTestServer({ appFolder: TEST_BUILD.folder })
  })
  afterAll(() => server.stop())

  return async (): Promise<Page> => {
    const { id: personId } = await makeSampleLibrary(server)
    const { page } = await openApp(oneTimeAddress(server, personId), { baseURL: server.url })
    return page
  }
}
