import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { browserWithLibrary } from './browserWithLibrary'
import type { LibrarySize } from './generateLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// The goal is to open the list of all notes in at most 1.5 times the time of a bare list. The app
// misses this goal, because it also opens a page with a header.

buildWeb(TEST_BUILD)
await measure('full', 50_000)
await measure('few-notes', 5000)

async function measure(size: LibrarySize, count: number): Promise<void> {
  const { server, person } = await serverWithLibrary(size, { appFolder: TEST_BUILD.folder })
  const { browser, app, close } = await browserWithLibrary({ server, person })
  await app.close()
  await compareWithBareList(browser, {
    name: 'the list of all notes',
    url: server.url,
    button: '[data-testid="see-all-notes"]',
    row: '[data-testid^="note-row-"]',
    count,
  })

  await close()
  await server.stop()
}
