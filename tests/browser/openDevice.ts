import { idFrom, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, TestRunner } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { noteOp, openTestAccount } from '../../server/operations/testAccount'
import type { Settings } from '../../server/settings'
import { startTestServer, type TestServer } from '../../server/testServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openApp } from './openApp'
import { visit } from './visit'

type AiConsent = 'allowed' | 'declined'

/** Gives a test file a server of its own, with people who sign in at once. */
export function useDevices(settings: () => Partial<Settings> = () => ({})) {
  let server: TestServer
  beforeAll(async () => {
    server = await startTestServer({ appFolder: TEST_BUILD.folder, ...settings() })
  })
  afterAll(() => server.stop())

  /** Signs the person in where nobody is. */
  async function signInAddress(name: string, aiConsent: AiConsent = 'declined'): Promise<string> {
    const { userId, ask } = await otherDevice(name)
    // Nobody is new here: the app asks new people about AI first.
    await ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: aiConsent } })
    const personId = server.context.people.ownerOf(userId)?.id ?? idFrom('')
    return oneTimeAddress(server, personId)
  }

  /** A browser of that person, which shows Home. */
  async function openHome(name: string, aiConsent?: AiConsent): Promise<Page> {
    const { page } = await openApp(await signInAddress(name, aiConsent), { baseURL: server.url })
    // It shows once the library is open.
    await page.getByTestId('home').waitFor()
    return page
  }

  /** The same on the page that writes into their library. */
  async function openDevice(name: string, aiConsent?: AiConsent): Promise<Page> {
    const page = await openHome(name, aiConsent)
    await visit(page, '/dev/writes')
    await page.getByLabel('Words').waitFor()
    return page
  }

  /** One more device of the person, which sends operations without showing anything. */
  const otherDevice = (name: string) => openTestAccount(server, nameInTry(name))

  /** Saves a note as if from one more device, much faster than one could open that. Gives its id. */
  async function saveNote(name: string, words: string): Promise<string> {
    const noteId = newId()
    const person = await otherDevice(name)
    await person.push(noteOp(noteId, { content: words, source: 'text' }))
    return noteId
  }

  return {
    openHome,
    openDevice,
    otherDevice,
    saveNote,
    signInAddress,
    restartServer: () => server.restart(),
  }
}

/** A second try begins with somebody new, who has nothing of what the first one left. */
function nameInTry(name: string): string {
  const retries = TestRunner.getCurrentTest()?.result?.retryCount ?? 0
  return retries === 0 ? name : `${name}-again`
}

export const noteOf = (page: Page, words: string) =>
  page.getByTestId('note').filter({ hasText: words })

/**
 * Until the device has saved it. With Enter, as the button takes two quick taps for one: a fast
 * machine is back with its next note that soon.
 */
export async function makeNote(page: Page, words: string): Promise<void> {
  await page.getByLabel('Words').fill(words)
  await page.getByLabel('Words').press('Enter')
  await noteOf(page, words).waitFor()
}
