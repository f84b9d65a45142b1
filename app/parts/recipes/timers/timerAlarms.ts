import type { Alarm, AlarmPort } from '@fendles/app/base/platform/alarmPort'
import type { TimerRecord } from '@fendles/client/recipes/timersRead'
import { secondsWording } from '@fendles/core/wording/durationWording'

/** Between two looks at the clocks they may differ by this much. */
const SAME_TIME_MS = 1500
/** Systems refuse an alarm for a time that has passed until they look. */
const SOON_MS = 1000

/** With this in its data, an alarm leads to the cook. */
export const TIMER_ALARM = 'recipe_timer'

type Situation = {
  /** Those that run and ring on this device. */
  timers: readonly TimerRecord[]
  secondsLeft(timer: TimerRecord): number
  now: number
  /** Some may not be downloaded yet, and still have their alarms. */
  areAllTimers: boolean
}

/** Keeps the alarms of this device as its timers need them. */
export async function planTimerAlarms(
  alarms: Pick<AlarmPort, 'planned' | 'plan' | 'cancel'>,
  { timers, secondsLeft, now, areAllTimers }: Situation,
): Promise<void> {
  const planned = await alarms.planned()
  const wanted = timers.flatMap((timer) => alarmsOf(timer, { left: secondsLeft(timer), now }))
  if (areAllTimers) {
    const ids = new Set(wanted.map(({ id }) => id))
    for (const { id } of planned) if (!ids.has(id)) await alarms.cancel(id)
  }
  for (const alarm of wanted) {
    const held = planned.find(({ id }) => id === alarm.id)
    if (held && isSame(held, alarm)) continue
    // What is due has rung, or is just about to, unless the clock was set back meanwhile.
    const isToCome = alarm.at > now || (held !== undefined && held.at > now)
    if (isToCome) await alarms.plan({ ...alarm, at: Math.max(alarm.at, now + SOON_MS) })
  }
}

function alarmsOf(
  { id, recipeId, content: timer }: TimerRecord,
  { left, now }: { left: number; now: number },
): Alarm[] {
  const { name: title, durationSeconds, checkSeconds, sessionId } = timer
  const data = { type: TIMER_ALARM, recipeId, sessionId }
  const end: Alarm = {
    id: `timer:${id}:end`,
    at: now + left * 1000,
    title,
    body: `Time’s up: ${secondsWording(durationSeconds)}`,
    data,
  }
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

function isSame(held: Alarm, wanted: Alarm): boolean {
  return (
    Math.abs(held.at - wanted.at) < SAME_TIME_MS &&
    held.title === wanted.title &&
    held.body === wanted.body
  )
}
