import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { browserWithLibrary } from './browserWithLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// Compares long lists of books and files with a bare list. Opening them misses the goal of 1.5
// times the bare list's time, because they also have a header, filters and pictures.

buildWeb(TEST_BUILD)
const { server, person } = await serverWithLibrary('many-saved', { appFolder: TEST_BUILD.folder })
const { browser, app, close } = await browserWithLibrary({ server, person })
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

await close()
await server.stop()
