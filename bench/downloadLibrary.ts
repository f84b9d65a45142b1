import type { Page } from 'playwright-core'
import type { TestPerson, TestServer } from '../server/testServer'
import { oneTimeAddress } from '../tests/browser/oneTimeAddress'

/** Signs the person in and waits until the page's browser has their library. */
export async function downloadLibrary(
  page: Page,
  { server, person }: { server: TestServer; person: TestPerson },
): Promise<void> {
  // Answers the question about AI, which the app would ask before it shows the library.
  await person.allowAi('declined')
  const owner = server.context.people.ownerOf(person.userId)
  if (owner) await page.goto(oneTimeAddress(server, owner.id))
  await page.locator('[data-testid^="note-"]').first().waitFor({ timeout: 300_000 })
  await page.getByTestId('sync-strip').waitFor({ state: 'detached', timeout: 300_000 })
}
