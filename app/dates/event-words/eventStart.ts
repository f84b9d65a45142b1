import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone, hourMinuteInZone } from '@fendles/core/dates/zones'
import type { DayMinute } from '../whenSpan'
import type { FoundTime } from './clockTimes'
import { clockCuesOf, NOON, startMinuteOf } from './guessedClock'

// Up to here a night belongs to the evening before.
const NIGHT_END_MINUTE = 300

/** When the event of a line begins. Without a day it is the next time that the clock shows it. */
export function eventStart(
  text: string,
  { time, day }: { time: FoundTime; day: string | null },
  { now, zone }: { now: Date; zone: string },
): DayMinute {
  const today = dayKeyInZone(now, zone)
  const { hour, minute } = hourMinuteInZone(now, zone)
  const nowMinute = hour * 60 + minute
  const cues = clockCuesOf(text)
  const minuteOn = (key: string) =>
    startMinuteOf(time, { ...cues, nowMinute, today: key === today })

  if (day !== null) {
    const start = minuteOn(day)
    const isNextNight = cues.saysNight && start < NIGHT_END_MINUTE
    return { day: isNextNight ? shiftDay(day, 1) : day, minute: start }
  }
  const tomorrow = shiftDay(today, 1)
  const isOver = minuteOn(today) <= nowMinute
  const isMissedMorning = cues.morningWord && minuteOn(today) >= NOON && minuteOn(tomorrow) < NOON
  const startDay = isOver || isMissedMorning ? tomorrow : today
  return { day: startDay, minute: minuteOn(startDay) }
}
