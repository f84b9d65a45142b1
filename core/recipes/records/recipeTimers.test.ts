/*
 * Checks the timer functions against made-up clock readings, so no test waits for real time. Most
 * tests build on one ready 60-second timer, or on that timer started at second 0. The timer
 * functions return new objects, so the tests can share both. `clock` moves the monotonic time and
 * the wall time forward together, and an override makes one part of a reading disagree with the
 * start.
 */
import { expect, test } from 'vitest'
import {
  cancelRecipeTimer,
  createRecipeTimer,
  editRecipeTimer,
  extendRecipeTimer,
  finishRecipeTimer,
  pauseRecipeTimer,
  recipeTimerCheckRemaining,
  recipeTimerRemaining,
  restartRecipeTimer,
  startRecipeTimer,
} from './recipeTimers'
import type { ClockReading } from './recordContents'

const STARTED_AT = Date.parse('2026-03-01T10:00:00.000Z')

/**
 * The monotonic time is 10,000 ms at the start rather than 0, so a reading overridden to 0 lies
 * before the start, as after a reset.
 */
function clock(secondsAfterStart: number, overrides: Partial<ClockReading> = {}): ClockReading {
  return {
    deviceId: 'phone',
    processId: 'app',
    bootId: 'boot',
    monotonicMilliseconds: 10_000 + secondsAfterStart * 1000,
    wallTime: new Date(STARTED_AT + secondsAfterStart * 1000).toISOString(),
    ...overrides,
  }
}

const timer = createRecipeTimer({
  sessionId: 'cook',
  name: 'Rice',
  durationSeconds: 60,
  alertDeviceId: 'phone',
})
const running = startRecipeTimer(timer, clock(0))

// Every case except the one at 100 seconds leaves 60 - 20 = 40 seconds. What differs is the
// certainty: "trusted" needs the same device, a shared boot or process, and a monotonic time that
// hasn't gone backwards. Otherwise the result comes from the deadline and the wall time.
test.each<[string, ClockReading, number, string]>([
  [
    'after the app was restarted and the phone’s time was changed',
    clock(20, { processId: 'next', wallTime: '2030-01-01T00:00:00Z' }),
    40,
    'trusted',
  ],
  [
    'without a boot id, as long as the app keeps running',
    clock(20, { bootId: null }),
    40,
    'trusted',
  ],
  ['after the timer has ended', clock(100), 0, 'trusted'],
  [
    'after the phone was restarted',
    clock(20, { processId: 'next', bootId: 'next' }),
    40,
    'uncertain',
  ],
  ['after the monotonic clock was reset', clock(20, { monotonicMilliseconds: 0 }), 40, 'uncertain'],
  ['on another device', clock(20, { deviceId: 'tablet' }), 40, 'uncertain'],
])('calculates the remaining time %s', (_when, now, remainingSeconds, certainty) => {
  expect(recipeTimerRemaining(running, now)).toEqual({ remainingSeconds, certainty })
})

test('pausing a timer keeps its remaining time, or ends the timer if no time is left', () => {
  expect(running.deadlineAt).toBe('2026-03-01T10:01:00.000Z')
  // The tablet shares no monotonic clock with the phone, so the 40 seconds come from the deadline:
  // 10:01:00 - 10:00:20.
  const paused = pauseRecipeTimer(running, clock(20, { deviceId: 'tablet' }))
  expect(paused).toMatchObject({ state: 'paused', remainingSeconds: 40, timeCertain: false })
  // The remaining time is still uncertain after the timer continues.
  const resumed = startRecipeTimer(paused, clock(30))
  expect(recipeTimerRemaining(resumed, clock(40)).certainty).toBe('uncertain')
  // Resumed at second 30 with 40 seconds left, so 10 seconds later 30 remain.
  expect(pauseRecipeTimer(resumed, clock(40))).toMatchObject({
    remainingSeconds: 30,
    timeCertain: false,
    deadlineAt: null,
  })
  // Exactly 60 of 60 seconds have passed. Zero left counts as expired, not paused.
  expect(pauseRecipeTimer(running, clock(60)).state).toBe('expired')
})

test('adds time without delaying the reminder to check the food', () => {
  const checked = createRecipeTimer({ ...timer, durationSeconds: 600, checkSeconds: 300 })
  const longer = extendRecipeTimer(startRecipeTimer(checked, clock(0)), 60)
  expect(longer).toMatchObject({ durationSeconds: 660, deadlineAt: '2026-03-01T10:11:00.000Z' })
  // The check is due when 660 - 300 = 360 seconds are left, so 660 - 360 = 300 seconds remain
  // until then.
  expect(recipeTimerCheckRemaining(longer, 660)).toBe(300)
  expect(recipeTimerCheckRemaining(longer, 300)).toBeNull()
})

test('restarts a timer with its original duration, even if time was added after it expired', () => {
  // Finishing sets the remaining time to 0, so only the added 30 seconds are left. The duration
  // stays 60 because this timer has no check.
  const extended = extendRecipeTimer(finishRecipeTimer(running), 30)
  expect(extended).toMatchObject({ state: 'paused', remainingSeconds: 30, durationSeconds: 60 })
  expect(restartRecipeTimer(extended, clock(0))).toMatchObject({
    state: 'running',
    remainingSeconds: 60,
  })
})

// Each change is wrapped in a function so that it throws inside `expect`. A remaining time of 3e11
// seconds is still a valid `Date`, but it lands after the year 9999.
test.each([
  [() => createRecipeTimer({ ...timer, durationSeconds: 0 }), 'greater than zero'],
  [() => createRecipeTimer({ ...timer, checkSeconds: 60 }), 'check time must come before'],
  [() => startRecipeTimer(running, clock(0)), 'not ready to start'],
  [() => startRecipeTimer({ ...timer, remainingSeconds: 3e11 }, clock(0)), 'valid date'],
  [() => startRecipeTimer(timer, clock(0, { wallTime: 'now' })), 'Invalid clock reading.'],
  [() => pauseRecipeTimer(timer, clock(0)), 'not running'],
  [() => extendRecipeTimer(cancelRecipeTimer(running), 1), 'canceled'],
  [() => finishRecipeTimer(cancelRecipeTimer(running)), 'canceled'],
  [() => editRecipeTimer(running, { durationSeconds: 5 }), 'Pause or restart'],
])('throws "$1" for an invalid timer or change', (change, message) => {
  expect(change).toThrow(message)
})

test('moves the alert to another device', () => {
  // New timers have no alert id, so one is set here to show that moving the alert clears it.
  const alerted = { ...running, alertId: 'alert' }
  const moved = editRecipeTimer(alerted, { alertDeviceId: 'tablet' })
  expect(moved).toMatchObject({ alertDeviceId: 'tablet', alertId: null, name: 'Rice' })
})

test('editing a timer’s duration before it starts removes the reminder to check the food', () => {
  const checked = createRecipeTimer({ ...timer, checkSeconds: 30 })
  const edited = editRecipeTimer(checked, { durationSeconds: 90 })
  expect(edited).toMatchObject({ durationSeconds: 90, remainingSeconds: 90 })
  expect(edited.checkSeconds).toBeUndefined()
})
