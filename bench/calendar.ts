import { WEEK_COUNT } from '../app/features/calendar/month/monthList'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { browserWithLibrary } from './browserWithLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// The months of a full library. They open in more than the goal: a third of the time goes into working
// out which events and late tasks lie there, and the rest into six weeks of days where a bare list has
// some lines.

buildWeb(TEST_BUILD)
const { server, person } = await serverWithLibrary('full', { appFolder: TEST_BUILD.folder })
const { browser, app, close } = await browserWithLibrary({ server, person })
await app.close()

await compareWithBareList(browser, {
  name: 'the months of the calendar',
  url: server.url,
  button: '[data-testid="tab-calendar"]',
  row: '[data-testid="month-event"]',
  count: WEEK_COUNT,
})

await close()
await server.stop()
