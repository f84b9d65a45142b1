import { clockToken, dayMonthToken, dayWording } from '../dates/dayWording'
import { dayDiffInZone } from '../dates/zones'

/** The time on a conversation's row: "3:07pm", "wed", "4 Dec". */
export function conversationTimeWording(time: string, now: Date, zone: string): string {
  const days = dayDiffInZone(time, now, zone)
  if (days === 0) return clockToken(time, zone)
  if (days < 1 || days > 6) return dayMonthToken(time, now, zone)
  return dayWording(time, now, zone)?.toLowerCase() ?? ''
}
