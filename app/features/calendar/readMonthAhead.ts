import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { followRead } from '../../base/library/followRead'
import { queryClient } from '../../base/library/queryClient'
import { clockNow } from '../../base/platform/clock'
import { PREF_KEYS } from '../../base/preferences/preferences'
import { prefQuery } from '../../base/preferences/prefQuery'
import { readsOfTasks, storedEvents } from '../../parts/events/eventReads'
import { workOutDates } from '../../parts/events/workOutDates'
import { monthsAround, weeksOfMonth } from './month/monthList'
import { savedTimesRead } from './useCalendarDays'

/**
 * Lets the calendar open with all that this month holds. Browsers would read it too late for the first
 * frame, and draw the weeks again with each answer.
 */
export const readMonthAhead: UpkeepJob = (client) => {
  const [now, zone] = [new Date(clockNow()), activeTimezone()]
  const month = monthKeyOfDay(dayKeyInZone(now, zone))
  const days = weeksOfMonth(month)
  const closing = new AbortController()
  const events = followRead(client, eventsInRangeRead(days))
  const others = [...readsOfTasks(days, { now, zone }), savedTimesRead(days, zone)]
  const stops = [
    readOnceAhead(events, () => {
      const range = monthsAround(month)
      void workOutDates(storedEvents(events.rows()), { range, zone, signal: closing.signal })
    }),
    ...others.map((read) => readOnceAhead(followRead<unknown>(client, read))),
  ]
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.calendarMonthStep))
  return () => {
    closing.abort()
    for (const stop of stops) stop()
  }
}

/** What was read last is remembered. */
function readOnceAhead(
  read: Pick<ReturnType<typeof followRead>, 'isRead' | 'subscribe'>,
  then?: () => void,
): () => void {
  const stop = read.subscribe(() => {
    if (!read.isRead()) return
    stop()
    then?.()
  })
  return stop
}
