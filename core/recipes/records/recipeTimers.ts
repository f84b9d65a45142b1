/*
 * Creates recipe timers and moves them between their states without changing the object passed in:
 * each function returns a new timer or throws a `RecipeRuleError`. Nothing ticks. Starting a timer
 * stores a deadline and the clock reading as an anchor, and `recipeTimerRemaining` works out the
 * time left from these whenever it is asked. It prefers the monotonic clock and falls back to the
 * deadline and wall time, which makes the result uncertain. That uncertainty stays with the timer
 * through pausing and resuming until it is finished or restarted.
 */
import { storedInstant } from '../../dates/isoInstant'
import { isPositive } from '../../values/isPositive'
import { RecipeRuleError } from './recipeRuleError'
import type { ClockReading, RecipeTimer } from './recordContents'

/** The number of seconds between the first and the last day that a stored time can represent. */
const MAX_SECONDS = 315_569_519_999.999

const NO_DURATION = 'Enter a duration greater than zero.'
const NO_DATE = 'Enter a timer duration that fits a valid date.'

/**
 * These fields only mean something while a timer runs. Spread this after `...timer`, or the old
 * values would win.
 */
const NOT_COUNTING = { startedAt: null, deadlineAt: null, clockAnchor: null } as const

type TimeLeft = {
  remainingSeconds: number
  /** "uncertain" if it was calculated from the system time, which people can change. */
  certainty: 'trusted' | 'uncertain'
}

type NewTimer = Pick<
  RecipeTimer,
  'sessionId' | 'name' | 'durationSeconds' | 'checkSeconds' | 'alertDeviceId'
> & { stepId?: string | null }

export function createRecipeTimer({
  stepId = null,
  checkSeconds,
  ...timer
}: NewTimer): RecipeTimer {
  const { durationSeconds } = timer
  expectDuration(durationSeconds)
  if (checkSeconds !== undefined) {
    expectDuration(checkSeconds)
    // The check must be strictly earlier: with a duration of 60, a check at 60 is refused and one
    // at 59 is accepted.
    if (checkSeconds >= durationSeconds) {
      throw new RecipeRuleError('The check time must come before the end.')
    }
  }
  // The fixed fields come after `...timer`, so passing in an existing timer, even a running one,
  // still gives a fresh, ready one.
  return {
    kind: 'timer',
    stepId,
    ...timer,
    checkSeconds,
    state: 'ready',
    remainingSeconds: durationSeconds,
    timeCertain: true,
    ...NOT_COUNTING,
    alertId: null,
  }
}

/**
 * Leaves `remainingSeconds` as it is: while the timer runs, it means the time left at
 * `clockAnchor`, not now. `timeCertain` is kept too, so resuming doesn't make an estimate certain.
 */
export function startRecipeTimer(timer: RecipeTimer, clock: ClockReading): RecipeTimer {
  if (timer.state !== 'ready' && timer.state !== 'paused') {
    throw new RecipeRuleError('Timer is not ready to start.')
  }
  expectDuration(timer.remainingSeconds)
  const deadlineAt = addSeconds(expectTime(clock), timer.remainingSeconds)
  return {
    ...timer,
    state: 'running',
    startedAt: clock.wallTime,
    deadlineAt,
    clockAnchor: clock,
    alertId: null,
  }
}

export function pauseRecipeTimer(timer: RecipeTimer, clock: ClockReading): RecipeTimer {
  if (timer.state !== 'running') throw new RecipeRuleError('Timer is not running.')
  // Must be calculated before `NOT_COUNTING` clears the anchor and the deadline that it depends
  // on.
  const { remainingSeconds, certainty } = recipeTimerRemaining(timer, clock)
  return {
    ...timer,
    ...NOT_COUNTING,
    state: remainingSeconds === 0 ? 'expired' : 'paused',
    remainingSeconds,
    timeCertain: certainty === 'trusted',
  }
}

/**
 * For a running timer, the remaining time at the anchor and the deadline must grow by the same
 * amount, because either may be used to calculate the time left. An expired timer becomes paused
 * with just the added time.
 */
export function extendRecipeTimer(timer: RecipeTimer, seconds: number): RecipeTimer {
  expectDuration(seconds)
  if (timer.state === 'canceled') throw new RecipeRuleError('Timer is canceled.')
  const remainingSeconds = timer.remainingSeconds + seconds
  // Timers that aren't running have no deadline, so `addSeconds` wouldn't catch a time that is too
  // long.
  if (remainingSeconds > MAX_SECONDS) throw new RecipeRuleError(NO_DATE)
  const { checkSeconds, durationSeconds, deadlineAt } = timer
  return {
    ...timer,
    remainingSeconds,
    // If the duration stayed the same, adding time would also delay the check on the food.
    durationSeconds: checkSeconds === undefined ? durationSeconds : durationSeconds + seconds,
    deadlineAt: deadlineAt === null ? null : addSeconds(Date.parse(deadlineAt), seconds),
    state: timer.state === 'expired' ? 'paused' : timer.state,
    alertId: null,
  }
}

type TimerEdit = Partial<Pick<RecipeTimer, 'name' | 'durationSeconds' | 'alertDeviceId'>>

export function editRecipeTimer(timer: RecipeTimer, edit: TimerEdit): RecipeTimer {
  const { name = timer.name, durationSeconds, alertDeviceId } = edit
  // Choosing a device clears the alert id, which belonged to the previous alert. Without a device
  // in the edit, both stay the same.
  const edited = { ...timer, name, ...(alertDeviceId && { alertDeviceId, alertId: null }) }
  if (durationSeconds === undefined) return edited
  if (timer.state !== 'ready') {
    throw new RecipeRuleError('Pause or restart the timer to change its duration.')
  }
  expectDuration(durationSeconds)
  // The check is dropped because it might no longer come before the end: a check at 30 seconds
  // doesn't fit a new duration of 20.
  const { checkSeconds: _, ...withoutCheck } = edited
  return { ...withoutCheck, durationSeconds, remainingSeconds: durationSeconds }
}

/**
 * Works in every state and keeps the remaining time. Afterwards the timer can't be extended or
 * finished, but it can be restarted.
 */
export function cancelRecipeTimer(timer: RecipeTimer): RecipeTimer {
  return { ...timer, ...NOT_COUNTING, state: 'canceled' }
}

export function finishRecipeTimer(timer: RecipeTimer): RecipeTimer {
  if (timer.state === 'canceled') throw new RecipeRuleError('Timer is canceled.')
  return {
    ...timer,
    ...NOT_COUNTING,
    state: 'expired',
    remainingSeconds: 0,
    alertId: null,
    timeCertain: true,
  }
}

/**
 * Works from any state, because the timer is made ready before it is started. The full duration
 * replaces an estimated time, so the time is certain again.
 */
export function restartRecipeTimer(timer: RecipeTimer, clock: ClockReading): RecipeTimer {
  const { durationSeconds: remainingSeconds } = timer
  return startRecipeTimer({ ...timer, state: 'ready', remainingSeconds, timeCertain: true }, clock)
}

export function recipeTimerRemaining(timer: RecipeTimer, clock: ClockReading): TimeLeft {
  // Checked first, so an invalid reading throws even if the timer isn't running.
  const now = expectTime(clock)
  const { remainingSeconds, clockAnchor, deadlineAt } = timer
  const certainty = timer.timeCertain ? 'trusted' : 'uncertain'
  if (timer.state !== 'running') return { remainingSeconds, certainty }
  const passed = clockAnchor && millisecondsBetween(clockAnchor, clock)
  // Compared with null because 0 milliseconds is a valid result right after the start.
  if (passed !== null) {
    return { remainingSeconds: Math.max(0, remainingSeconds - passed / 1000), certainty }
  }
  const left = deadlineAt === null ? remainingSeconds : (Date.parse(deadlineAt) - now) / 1000
  return { remainingSeconds: Math.max(0, left), certainty: 'uncertain' }
}

/** Seconds until the person should check on the food. Null if that time has passed or the timer has no check. */
export function recipeTimerCheckRemaining(timer: RecipeTimer, secondsLeft: number): number | null {
  if (timer.checkSeconds === undefined) return null
  // The check is counted from the start, but `secondsLeft` from the end. With a duration of 660
  // and a check at 300, the check is due at 360 seconds left, so 400 left gives 40.
  const left = secondsLeft - (timer.durationSeconds - timer.checkSeconds)
  return left > 0 ? left : null
}

/** Returns null unless both readings come from the same monotonic clock. */
function millisecondsBetween(anchor: ClockReading, clock: ClockReading): number | null {
  // Two missing boot ids don't prove the same boot. In that case only a matching process id will
  // do.
  const isSameBoot = anchor.bootId !== null && anchor.bootId === clock.bootId
  const isSameClock =
    anchor.deviceId === clock.deviceId && (isSameBoot || anchor.processId === clock.processId)
  const passed = clock.monotonicMilliseconds - anchor.monotonicMilliseconds
  // A negative difference means that the clock was reset, so its readings can't be compared.
  return isSameClock && passed >= 0 ? passed : null
}

function expectTime({ wallTime, monotonicMilliseconds }: ClockReading): number {
  const now = storedInstant(wallTime)
  // Zero is allowed separately because a monotonic clock may start there.
  const isRead = monotonicMilliseconds === 0 || isPositive(monotonicMilliseconds)
  if (now === null || !isRead) throw new RecipeRuleError('Invalid clock reading.')
  return now
}

function expectDuration(seconds: number): void {
  if (!isPositive(seconds)) throw new RecipeRuleError(NO_DURATION)
}

function addSeconds(from: number, seconds: number): string {
  const date = new Date(from + seconds * 1000)
  // A date beyond the range of `Date` has the time NaN, which fails this comparison too. So the
  // rule error is thrown before `toISOString` could throw a `RangeError`.
  const isStorable = date.getTime() <= Date.parse('9999-12-31T23:59:59.999Z')
  if (!isStorable) throw new RecipeRuleError(NO_DATE)
  return date.toISOString()
}
