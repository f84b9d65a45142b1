import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { openSharer, type Sharer } from '../../server/sharing/testSharers'
import { startTestServer, type TestServer } from '../../server/testServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'

export type SharerWithPage = Sharer & { page: Page }

/** Each call of the returned function creates a new person, even for the same name. */
export function useSharers() {
  let server: TestServer
  beforeAll(async () => {
    // With the sample library, the app shows sign-up codes.
    server = await startTestServer({ appFolder: TEST_BUILD.folder, sample: true })
  })
  afterAll(() => server.stop())
  afterAll(stopFreePhones)

  return async (firstName: string): Promise<SharerWithPage> => {
    const person = await openSharer(server, firstName)
    // Answer the question about AI processing in advance, because the app asks new people about it first.
    await person.ask(paths.me.person, {
      method: 'PATCH',
      body: { thirdPartyAiConsent: 'declined' },
    })
    const personId = server.context.people.ownerOf(person.userId)?.id
    if (!personId) throw new Error(`The account of ${firstName} has no owner.`)
    const page = await openHomeOf(oneTimeAddress(server, personId))
    return { ...person, page }
  }
}
