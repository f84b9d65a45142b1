import { eventsInRangeRead } from '@fendles/client/reads/events/eventsInRange'
import { monthKeyOfDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { activeTimezone } from '../../base/dates/useActiveTimezone'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { queryClient } from '../../base/library/queryClient'
import { clockNow } from '../../base/platform/clock'
import { PREF_KEYS } from '../../base/preferences/preferences'
import { prefQuery } from '../../base/preferences/prefQuery'
import { weeksOfMonth } from './month/monthList'

/** Lets the calendar open with this month's events: browsers read them too late for its first frame. */
export const readMonthAhead: UpkeepJob = (client) => {
  const month = monthKeyOfDay(dayKeyInZone(clockNow(), activeTimezone()))
  const { sql, params } = eventsInRangeRead(weeksOfMonth(month))
  const events = client.live(sql, params)
  const stop = events.subscribe(() => {
    // What was read last is remembered.
    if (events.getSnapshot().state !== 'loading') stop()
  })
  void queryClient.prefetchQuery(prefQuery(PREF_KEYS.calendarMonthStep))
  return stop
}
