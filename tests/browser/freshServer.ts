import { afterAll, beforeEach } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { startTestServer, type TestServer } from '../../server/testServer'

/** The tests of a file share a server. A retried test gets a new one, so that nothing is left from the first try. */
export function useFreshServer(): () => TestServer {
  let server: TestServer | undefined
  beforeEach(async ({ task }) => {
    const isSecondTry = (task.result?.retryCount ?? 0) > 0
    if (server && !isSecondTry) return
    await server?.stop()
    server = undefined
    server = await startTestServer({ appFolder: TEST_BUILD.folder })
  })
  afterAll(() => server?.stop())

  return () => {
    if (!server) throw new Error('The server only runs during tests.')
    return server
  }
}
