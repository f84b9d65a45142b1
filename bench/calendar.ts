import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WEEK_COUNT } from '../app/features/calendar/month/monthList'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { launchProfile } from '../scripts/chromium'
import { downloadLibrary } from './downloadLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// The months of a full library, whose events have to be worked out before they show.

buildWeb(TEST_BUILD)
const { server, person } = await serverWithLibrary('full', { appFolder: TEST_BUILD.folder })
const profile = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
const browser = await launchProfile(profile)
const app = await browser.newPage()
await downloadLibrary(app, { server, person })
await app.close()

await compareWithBareList(browser, {
  name: 'the months of the calendar',
  url: server.url,
  button: '[data-testid="tab-calendar"]',
  row: '[data-testid="month-event"]',
  count: WEEK_COUNT,
})

await browser.close()
await rm(profile, { recursive: true })
await server.stop()
