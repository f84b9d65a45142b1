import { dayWording } from '../dates/dayWording'
import { dayDiffInZone, hourMinuteInZone } from '../dates/zones'
import { twoDigits } from '../values/twoDigits'

const MINUTE_MS = 60_000

/** When somebody changed a note: "now", "14:05", "Mon 14:05", "3 Feb". */
export function changeTimeWording(changedAt: string, now: Date, zone: string): string | null {
  if (now.getTime() - Date.parse(changedAt) < MINUTE_MS) return 'now'
  const day = dayWording(changedAt, now, zone)
  if (day === null) return null
  const { hour, minute } = hourMinuteInZone(changedAt, zone)
  const clock = `${twoDigits(hour)}:${twoDigits(minute)}`
  const distance = dayDiffInZone(now, changedAt, zone)
  if (distance === 0) return clock
  return Math.abs(distance) <= 6 ? `${day} ${clock}` : day
}
