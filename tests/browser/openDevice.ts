import { idFrom, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, TestRunner } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { noteOp, openTestAccount } from '../../server/operations/testAccount'
import type { Settings } from '../../server/settings'
import { startTestServer, type TestServer } from '../../server/testServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'
import { visit } from './visit'

type AiConsent = 'allowed' | 'declined'

/** Starts a server for this test file. `openHome` signs a person in without the form. */
export function useDevices(settings: () => Partial<Settings> = () => ({})) {
  let server: TestServer
  beforeAll(async () => {
    server = await startTestServer({ appFolder: TEST_BUILD.folder, ...settings() })
  })
  afterAll(() => server.stop())
  afterAll(stopFreePhones)

  async function signInAddress(name: string, aiConsent: AiConsent = 'declined'): Promise<string> {
    const { userId, ask } = await otherDevice(name)
    // Answer the question about AI processing in advance, because the app asks new people about it first.
    await ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: aiConsent } })
    const personId = server.context.people.ownerOf(userId)?.id ?? idFrom('')
    return oneTimeAddress(server, personId)
  }

  async function openHome(name: string, aiConsent?: AiConsent): Promise<Page> {
    return openHomeOf(await signInAddress(name, aiConsent))
  }

  /** Opens the developer page that makes changes to the library. */
  async function openWritesPage(name: string, aiConsent?: AiConsent): Promise<Page> {
    const page = await openHome(name, aiConsent)
    await visit(page, '/dev/writes')
    await page.getByLabel('Words').waitFor()
    return page
  }

  /** Another device of this person, without a browser. */
  const otherDevice = (name: string) => openTestAccount(server, nameInTry(name))

  /** Saves the note from another device, because opening a browser would take much longer. */
  async function saveNote(name: string, words: string): Promise<string> {
    const noteId = newId()
    const person = await otherDevice(name)
    await person.push(noteOp(noteId, { content: words, source: 'text' }))
    return noteId
  }

  return {
    openHome,
    openWritesPage,
    otherDevice,
    saveNote,
    signInAddress,
    restartServer: () => server.restart(),
  }
}

/** If a test is retried, it uses a new person, so that nothing is left from the first try. */
function nameInTry(name: string): string {
  const retries = TestRunner.getCurrentTest()?.result?.retryCount ?? 0
  return retries === 0 ? name : `${name}-again`
}

export const noteOf = (page: Page, words: string) =>
  page.getByTestId('note').filter({ hasText: words })

/** Uses Enter, because two quick taps on the button would count as a double tap. */
export async function makeNote(page: Page, words: string): Promise<void> {
  await page.getByLabel('Words').fill(words)
  await page.getByLabel('Words').press('Enter')
  await noteOf(page, words).waitFor()
}
