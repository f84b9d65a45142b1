import { expect, test } from 'vitest'
import { startRecipeTimer } from '../records/recipeTimers'
import type { ClockReading, RecipeTimer } from '../records/recordContents'
import { testStep, testTimer } from '../records/testRecords'
import { createCountdowns } from './countdowns'
import { timerOfStep, timersElsewhere } from './shownTimers'
import { stepTimerOf } from './stepTimerOf'
import { applyTimerChange, type TimerChange } from './timerChange'
import { offeredTimerView, timerView } from './timerView'

function clock(seconds: number, deviceId = 'phone'): ClockReading {
  const wallTime = new Date(Date.parse('2026-12-24T18:00:00Z') + seconds * 1000).toISOString()
  return {
    deviceId,
    processId: 'app',
    bootId: 'boot',
    monotonicMilliseconds: seconds * 1000,
    wallTime,
  }
}

const range = testTimer({ checkSeconds: 480 })
const running = startRecipeTimer(range, clock(0))

test.each([
  ['Stir for 45 seconds.', 45, '45 sec'],
  ['Simmer for 8 to 10 minutes.', 480, '8–10 min'],
  ['Bake for 45 to 60 minutes.', 2700, '45 min – 1h'],
  ['Braise for an hour and a half.', 5400, '1h 30m'],
])('“%s” offers a timer of %s seconds, labelled “%s”', (text, durationSeconds, wording) => {
  const timer = stepTimerOf(testStep('step', text, { durationSeconds }))
  expect(timer && offeredTimerView(timer)).toMatchObject({ tap: 'start', text: wording })
})

test.each([
  ['that has just started', running, 599.2, { tap: 'pause', text: '10:00', tone: 'running' }],
  ['after the lower end of its range', running, 119, { tap: 'pause', text: '1:59', tone: 'check' }],
  ['at the end', running, 0, { tap: 'done', text: 'Time’s up', tone: 'over' }],
  [
    'that is paused',
    applyTimerChange(running, 'pause', clock(60)),
    540,
    { tap: 'resume', text: '9:00' },
  ],
])('shows a timer %s', (_state, timer, secondsLeft, expected) => {
  expect(timerView(timer, secondsLeft)).toMatchObject(expected)
})

test.each<[TimerChange, number, string, number, string]>([
  ['add_minute', 60, 'running', 600, 'tablet'],
  ['add_minute', 700, 'running', 60, 'tablet'],
  ['restart', 60, 'running', 600, 'tablet'],
  ['pause', 60, 'paused', 540, 'phone'],
  ['done', 60, 'expired', 0, 'phone'],
])(
  '“%s” on a tablet after %s seconds leaves a timer that is %s, has %s seconds left and rings on the %s',
  (change, seconds, ...expected) => {
    const { state, remainingSeconds, alertDeviceId } = applyTimerChange(
      running,
      change,
      clock(seconds, 'tablet'),
    )
    expect([state, remainingSeconds, alertDeviceId]).toEqual(expected)
  },
)

test('ignores changes to the system time during a countdown', () => {
  const secondsLeft = createCountdowns()
  const next = (seconds: number, wall = seconds) => ({
    ...clock(wall),
    processId: 'next',
    bootId: null,
    monotonicMilliseconds: seconds * 1000,
  })
  expect(secondsLeft('a', running, next(100))).toBe(500)
  expect(secondsLeft('a', running, next(130, 9000))).toBe(470)
  expect(secondsLeft('a', running, next(900, 0))).toBe(0)
  // The system time was set back to before the timer’s start.
  expect(secondsLeft('b', running, next(100, -3600))).toBe(600)
})

test('a timer belongs to its step until it has rung and somebody has answered it', () => {
  const row = (minute: number, stepId: string, state: RecipeTimer['state'], left = 0) => ({
    id: stepId + minute,
    updatedAt: clock(minute * 60).wallTime,
    content: testTimer({ sessionId: `cook ${minute}`, stepId, state, remainingSeconds: left }),
  })
  const rows = [
    row(1, 'rice', 'paused', 20),
    row(2, 'rice', 'running', 90),
    row(3, 'rice', 'canceled'),
    row(4, 'sauce', 'paused', 30),
    row(5, 'salad', 'running', 10),
    row(6, 'soup', 'running', 0),
    row(7, 'bread', 'expired'),
  ]
  const now = clock(3600).wallTime
  const ofStep = (stepId: string) => timerOfStep(rows, { stepId, now })?.id
  expect(['rice', 'soup', 'bread'].map(ofStep)).toEqual(['rice2', 'soup6', undefined])
  const secondsLeft = ({ content }: (typeof rows)[number]) => content.remainingSeconds
  const elsewhere = timersElsewhere(rows, { shownStepIds: ['rice'], now, secondsLeft })
  expect(elsewhere.map(({ id }) => id)).toEqual(['soup6', 'salad5', 'rice1', 'sauce4'])

  const day = 86_400
  expect(timerOfStep(rows, { stepId: 'soup', now: clock(day).wallTime })).toBeNull()
  const content = startRecipeTimer(testTimer({ stepId: 'stock', remainingSeconds: day }), clock(0))
  const stock = { id: 'stock', updatedAt: clock(0).wallTime, content }
  expect(timerOfStep([stock], { stepId: 'stock', now: clock(day + 60).wallTime })).toBe(stock)
})
