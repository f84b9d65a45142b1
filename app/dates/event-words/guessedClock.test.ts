import { expect, test } from 'vitest'
import { guessedStart } from './guessedClock'

test.each([
  ['today, still to come', 9, { today: true, nowMinute: 480, morningWord: false }, 540],
  ['today, over', 9, { today: true, nowMinute: 600, morningWord: true }, 1260],
  ['another day', 9, { today: false, nowMinute: 0, morningWord: false }, 1260],
  ['another morning', 9, { today: false, nowMinute: 0, morningWord: true }, 540],
  ['early hours', 6, { today: false, nowMinute: 0, morningWord: true }, 1080],
  ['noon', 12, { today: false, nowMinute: 0, morningWord: true }, 720],
])('%s', (_when, hour, context, minute) => {
  expect(guessedStart({ hour, minute: 0 }, context)).toBe(minute)
})
