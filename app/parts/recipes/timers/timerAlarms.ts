import type { Alarm, AlarmPort } from '@fendles/app/base/platform/notifications/alarmPort'
import type { TimerRecord } from '@fendles/client/recipes/timersRead'
import { secondsWording } from '@fendles/core/wording/durationWording'

/** How much the calculated time may differ before an alarm is scheduled again. */
export const MAX_TIME_DIFFERENCE_MS = 1500
/** Alarms must be at least this far in the future. Otherwise the time may have passed before the system checks it. */
const MIN_DELAY_MS = 1000

export const TIMER_ALARM = 'recipe_timer'

type Situation = {
  /** The running timers that ring on this device. */
  timers: readonly TimerRecord[]
  secondsLeft(timer: TimerRecord): number
  now: number
  /** False if some timers may not have been downloaded yet. Then no alarms are cancelled. */
  areAllTimers: boolean
}

/** Returns the alarms of the timers, including those that have rung. */
export async function planTimerAlarms(
  alarms: Pick<AlarmPort, 'planned' | 'plan' | 'cancel'>,
  { timers, secondsLeft, now, areAllTimers }: Situation,
): Promise<Alarm[]> {
  const planned = await alarms.planned()
  const wanted = timers.flatMap((timer) => alarmsOf(timer, { left: secondsLeft(timer), now }))
  if (areAllTimers) {
    const ids = new Set(wanted.map(({ id }) => id))
    for (const { id } of planned) if (!ids.has(id)) await alarms.cancel(id)
  }
  for (const alarm of wanted) {
    const plannedAlarm = planned.find(({ id }) => id === alarm.id)
    if (plannedAlarm && isSame(plannedAlarm, alarm)) continue
    // If the system time was set back, `plannedAlarm` would ring too late. Replace it even if
    // `alarm.at` has already passed.
    const hasYetToRing = alarm.at > now || (plannedAlarm !== undefined && plannedAlarm.at > now)
    if (hasYetToRing) await alarms.plan({ ...alarm, at: Math.max(alarm.at, now + MIN_DELAY_MS) })
  }
  return wanted
}

function alarmsOf(
  { id, recipeId, content: timer }: TimerRecord,
  { left, now }: { left: number; now: number },
): Alarm[] {
  const { name: title, durationSeconds, checkSeconds, deadlineAt } = timer
  const hasEnded = left === 0 && deadlineAt !== null
  const data = { type: TIMER_ALARM, recipeId }
  const end: Alarm = {
    id: `timer:${id}:end`,
    at: hasEnded ? Math.min(now, Date.parse(deadlineAt)) : now + left * 1000,
    title,
    body: `Time’s up: ${secondsWording(durationSeconds)}`,
    data,
  }
  // The timer of "20 to 30 minutes" also rings after 20, so that the person can have a look.
  if (checkSeconds === undefined) return [end]
  const check: Alarm = {
    id: `timer:${id}:check`,
    at: end.at - (durationSeconds - checkSeconds) * 1000,
    title,
    body: `Have a look: ${secondsWording(checkSeconds)} have passed`,
    data,
  }
  return [check, end]
}

function isSame(planned: Alarm, wanted: Alarm): boolean {
  return (
    Math.abs(planned.at - wanted.at) < MAX_TIME_DIFFERENCE_MS &&
    planned.title === wanted.title &&
    planned.body === wanted.body
  )
}
