import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { packedDueTasksRead } from '@fendles/client/reads/tasks/taskReads'
import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { followRead } from '../../base/library/followRead'
import { queryClient } from '../../base/library/queryClient'
import { readOnceAhead } from '../../base/library/readOnceAhead'
import { libraryFactQuery } from '../../base/library/useLibraryFact'
import { clockNow } from '../../base/platform/clock/clock'
import { readsOfTasks, storedEvents } from '../../parts/events/calendarReads'
import { computeOccurrences } from '../../parts/events/computeOccurrences'
import { LAST_EVENT_FENDLE_FACT } from '../../parts/events/useLastEventFendle'
import { dueTasksFromRead } from '../../parts/tasks/taskReads'
import { monthsAround, weeksOfMonth } from './month/monthList'
import { MONTH_STEP_FACT } from './month/monthZoom'
import { savedTimesRead } from './useCalendarDays'

/**
 * Reads the current month before the calendar is opened, so that the month appears complete. Otherwise browsers would
 * draw the weeks before the data arrives, and again with each result.
 */
export const readMonthAhead: UpkeepJob = (client) => {
  const [now, zone] = [new Date(clockNow()), activeTimezone()]
  const month = monthKeyOfDay(dayKeyInZone(now, zone))
  const days = weeksOfMonth(month)
  const closing = new AbortController()
  const events = followRead(client, eventsInRangeRead(days))
  const due = followRead(client, packedDueTasksRead(now, zone))
  const others = [...readsOfTasks(days, zone), savedTimesRead(days, zone)]
  const stops = [
    readOnceAhead(events, () => {
      const range = monthsAround(month)
      void computeOccurrences(storedEvents(events.rows()), { range, zone, signal: closing.signal })
    }),
    readOnceAhead(due, () => dueTasksFromRead(due.rows())),
    ...others.map((read) => readOnceAhead(followRead<unknown>(client, read))),
  ]
  void queryClient.prefetchQuery(libraryFactQuery(MONTH_STEP_FACT))
  // Without this, an event that is typed quickly after the app has started wouldn't be on any fendle.
  void queryClient.prefetchQuery(libraryFactQuery(LAST_EVENT_FENDLE_FACT))
  return () => {
    closing.abort()
    for (const stop of stops) stop()
  }
}
