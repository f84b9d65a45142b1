import { clockTimeInZone } from '../dates/dayMinutes'
import { dayWording } from '../dates/dayWording'
import { dayDiffInZone } from '../dates/zones'

const MINUTE_MS = 60_000

/** When a note was last changed: "now", "14:05", "Mon 14:05", "3 Feb". Null for an invalid time. */
export function changeTimeWording(changedAt: string, now: Date, zone: string): string | null {
  if (now.getTime() - Date.parse(changedAt) < MINUTE_MS) return 'now'
  const day = dayWording(changedAt, now, zone)
  if (day === null) return null
  const clock = clockTimeInZone(changedAt, zone)
  const distance = dayDiffInZone(now, changedAt, zone)
  if (distance === 0) return clock
  return Math.abs(distance) <= 6 ? `${day} ${clock}` : day
}
