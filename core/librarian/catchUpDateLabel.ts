import { dayMonthToken } from '../dates/dayWording'
import { dayDiffInZone, hourMinuteInZone } from '../dates/zones'

const FIRST_EVENING_HOUR = 18

/** When the Librarian worked: "Last night · 4 Dec". */
export function catchUpDateLabel(time: string, now: Date, zone: string): string {
  if (Number.isNaN(Date.parse(time))) return ''
  const day = dayMonthToken(time, now, zone)
  const distance = dayDiffInZone(time, now, zone)
  if (distance === 0) return `Today · ${day}`
  const wasEvening = hourMinuteInZone(time, zone).hour >= FIRST_EVENING_HOUR
  return distance === 1 && wasEvening ? `Last night · ${day}` : day
}
