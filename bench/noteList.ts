import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchProfile } from '../scripts/chromium'
import { downloadLibrary } from './downloadLibrary'
import type { LibrarySize } from './generateLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

buildWeb(TEST_BUILD)
await measure('full', 50_000)
await measure('few-notes', 5000)

async function measure(size: LibrarySize, count: number): Promise<void> {
  const { server, person } = await serverWithLibrary(size, { appFolder: TEST_BUILD.folder })
  const profile = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
  const browser = await launchProfile(profile)
  const app = await browser.newPage()
  await downloadLibrary(app, { server, person })
  await app.close()
  await compareWithBareList(browser, {
    name: 'the list of all notes',
    url: server.url,
    button: '[data-testid="see-all-notes"]',
    row: '[data-testid^="note-row-"]',
    count,
  })

  await browser.close()
  await rm(profile, { recursive: true })
  await server.stop()
}
