import { shiftDay } from '../../dates/dayKeys'
import { dayKeyInZone, type Instant, zonedDayRangeUtc } from '../../dates/zones'

const NOT_NOW_DAYS = 7

/** After "Not now", a suggested task returns at the start of the same weekday next week. */
export function notNowUntil(now: Instant, zone: string): string {
  return zonedDayRangeUtc(shiftDay(dayKeyInZone(now, zone), NOT_NOW_DAYS), zone).start
}
