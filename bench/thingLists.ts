import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchProfile } from '../scripts/chromium'
import { downloadLibrary } from './downloadLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// A list of many books with their covers, and one of many files.

buildWeb(TEST_BUILD)
const { server, person } = await serverWithLibrary('many-saved', { appFolder: TEST_BUILD.folder })
const profile = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
const browser = await launchProfile(profile)
const app = await browser.newPage()
await downloadLibrary(app, { server, person })
await app.getByTestId('home-face').getByText('Library').click()
await app.getByTestId('kind-tile-book').waitFor()
await app.close()

await compareWithBareList(browser, {
  name: 'the list of books',
  url: server.url,
  button: '[data-testid="kind-tile-book"]',
  row: '[data-testid^="thing-row-"]',
  count: 5000,
})
await compareWithBareList(browser, {
  name: 'the list of files',
  url: server.url,
  button: '[data-testid="kind-tile-file"]',
  row: '[data-testid^="file-row-"]',
  count: 20_000,
})

await browser.close()
await rm(profile, { recursive: true })
await server.stop()
