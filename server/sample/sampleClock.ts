import { shiftDay } from '@fendles/core/dates/dayKeys'
import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import { sha256Hex } from '@fendles/core/ids/digests'
import { dayInstant } from '@fendles/core/tasks/taskDay'

const MINUTES_AWAKE = 15 * 60

export type SampleClock = ReturnType<typeof sampleClock>

/** Days and moments as the person lives them, counted from now. */
export function sampleClock(now: Date, zone: string) {
  const today = dayKeyInZone(now, zone)
  const moment = (days: number, time: string) =>
    dayInstant({ dueOn: shiftDay(today, days), dueTime: time }, zone) ?? ''

  return {
    zone,
    moment,
    day: (days: number) => shiftDay(today, days),
    /** Some moment of that day between seven and ten, always the same one for a name. */
    ago(days: number, name: string): string {
      const minute = Math.floor(chanceOf(name) * MINUTES_AWAKE)
      const onDay = Date.parse(moment(-days, '07:00')) + minute * 60_000
      // What was written today was written in the last hours.
      const isOver = onDay < now.getTime()
      return isoNow(new Date(isOver ? onDay : now.getTime() - chanceOf(name) * (DAY_MS / 12)))
    },
  }
}

/** From 0 up to 1, and the same for a name in every run. */
export function chanceOf(name: string): number {
  return Number.parseInt(sha256Hex(name).slice(0, 8), 16) / 2 ** 32
}
