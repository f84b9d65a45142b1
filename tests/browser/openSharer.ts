import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { openSharer, type Sharer } from '../../server/sharing/testSharers'
import { startTestServer, type TestServer } from '../../server/testServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openApp } from './openApp'

/** Somebody who shares things, in a browser of their own. */
export type SharerWithPage = Sharer & { page: Page }

/** Gives a test file a server of its own, and an operation that opens a new person's browser there. */
export function useSharers() {
  let server: TestServer
  beforeAll(async () => {
    server = await startTestServer({ appFolder: TEST_BUILD.folder })
  })
  afterAll(() => server.stop())

  return async (firstName: string): Promise<SharerWithPage> => {
    const person = await openSharer(server, firstName)
    // Nobody is new here: the app asks new people about AI first.
    await person.ask(paths.me.person, {
      method: 'PATCH',
      body: { thirdPartyAiConsent: 'declined' },
    })
    const personId = server.context.people.ownerOf(person.userId)?.id
    if (!personId) throw new Error(`Nobody has the account of ${firstName}.`)
    const { page } = await openApp(oneTimeAddress(server, personId), { baseURL: server.url })
    await page.getByTestId('home').waitFor()
    return { ...person, page }
  }
}
