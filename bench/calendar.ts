import { WEEK_COUNT } from '../app/features/calendar/month/monthList'
import { buildWeb, TEST_BUILD } from '../scripts/buildWeb'
import { browserWithLibrary } from './browserWithLibrary'
import { compareWithBareList } from './longList'
import { serverWithLibrary } from './serverWithLibrary'

// Compares the calendar's months in a full library with a bare list. Opening the months misses the
// goal: it takes more than 1.5 times as long. A third of the time goes into finding events and
// overdue tasks. The rest goes into drawing six weeks of days, while the bare list only draws a few
// lines of text.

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
