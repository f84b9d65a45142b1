import { expect, test } from 'vitest'
import { type CapsuleEvent, capsuleStep, initialCapsuleState, nextCapsuleWake } from './capsuleStep'

const offer = (now: number, hasOffer = true): CapsuleEvent => ({ type: 'offer', now, hasOffer })
const work = (now: number, isWorking: boolean): CapsuleEvent => ({
  type: 'working',
  now,
  isWorking,
})
const tick = (now: number): CapsuleEvent => ({ type: 'tick', now })
const dismiss = (now: number): CapsuleEvent => ({ type: 'dismiss', now })

// The capsule offers to add text from the note's source.
test.each<[string, CapsuleEvent[], string, number | null]>([
  ['the capsule waits until the note has been open for a moment', [offer(100)], 'waiting', 600],
  ['the capsule shows immediately if the offer comes later', [offer(2000)], 'shown', 6000],
  [
    'the capsule waits while the note’s bar shows work in progress',
    [work(0, true), offer(900)],
    'waiting',
    null,
  ],
  [
    'the capsule waits a little longer after the bar has shown work',
    [work(0, true), offer(900), work(1000, false)],
    'waiting',
    2400,
  ],
  [
    'the capsule disappears when the bar begins to show work',
    [offer(700), work(1000, true)],
    'leaving',
    1600,
  ],
  ['the capsule leaves after four seconds', [offer(700), tick(4700)], 'leaving', 5300],
  [
    'the capsule is done even if the next tick comes late',
    [offer(700), tick(90_000)],
    'done',
    null,
  ],
  [
    'the capsule never shows if the person writes while it is waiting',
    [offer(100), dismiss(200), offer(900)],
    'done',
    null,
  ],
  [
    'the capsule doesn’t show an offer that has gone',
    [offer(100), offer(200, false)],
    'idle',
    null,
  ],
])('%s', (_, events, phase, wake) => {
  const state = events.reduce(capsuleStep, initialCapsuleState(0))
  expect([state.phase, nextCapsuleWake(state)]).toEqual([phase, wake])
})
