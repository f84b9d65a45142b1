import { shiftDay } from '@fendles/core/dates/dayKeys'
import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS, dayKeyInZone } from '@fendles/core/dates/zones'
import { sha256Hex } from '@fendles/core/ids/digests'
import { dayInstant } from '@fendles/core/tasks/taskDay'

const MINUTES_AWAKE = 15 * 60

export type SampleClock = ReturnType<typeof sampleClock>

/** Dates and times relative to today, in the person's time zone. */
export function sampleClock(now: Date, zone: string) {
  const today = dayKeyInZone(now, zone)
  const moment = (days: number, time: string) =>
    dayInstant({ dueOn: shiftDay(today, days), dueTime: time }, zone) ?? ''

  return {
    zone,
    moment,
    day: (days: number) => shiftDay(today, days),
    /** A random time `days` days ago, usually between 7 am and 10 pm. `name` is the random seed. */
    ago(days: number, name: string): string {
      const minute = Math.floor(chanceOf(name) * MINUTES_AWAKE)
      const onDay = Date.parse(moment(-days, '07:00')) + minute * 60_000
      // If that time is still to come, uses one in the last two hours.
      const isOver = onDay < now.getTime()
      return isoNow(new Date(isOver ? onDay : now.getTime() - chanceOf(name) * (DAY_MS / 12)))
    },
  }
}

/** A number from 0 to 1 that looks random, but is always the same for a name. */
export function chanceOf(name: string): number {
  return Number.parseInt(sha256Hex(name).slice(0, 8), 16) / 2 ** 32
}
