import { dayMonthToken } from '../dates/dayWording'
import { dayDiffInZone } from '../dates/zones'

/** When the Librarian worked: "Last night · 4 Dec". */
export function catchUpDateLabel(time: string, now: Date, zone: string): string {
  if (Number.isNaN(Date.parse(time))) return ''
  const day = dayMonthToken(time, now, zone)
  const distance = dayDiffInZone(time, now, zone)
  if (distance === 0) return `Today · ${day}`
  return distance === 1 ? `Last night · ${day}` : day
}
