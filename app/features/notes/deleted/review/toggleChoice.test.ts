import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'
import { expect, test } from 'vitest'
import { toggleChoice } from './toggleChoice'

const candidates = [
  { id: 'Trip', parentId: null },
  { id: 'tent', parentId: 'Trip' },
  { id: 'map', parentId: 'Trip' },
  { id: 'Call', parentId: null },
] as RestoreCandidate[]

test.each([
  ['Trip', 'Trip, tent, map'],
  ['tent', 'tent'],
  // Restoring a subtask also restores its task.
  ['Trip, tent', 'map'],
  ['Trip, Trip', 'tent, map'],
  ['Trip, Call', 'Trip, tent, map, Call'],
])('after the person has tapped “%s”, these stay deleted: “%s”', (taps, expected) => {
  let leftOut: ReadonlySet<string> = new Set()
  for (const tap of taps.split(', ')) {
    const candidate = candidates.find(({ id }) => id === tap)
    if (candidate) leftOut = toggleChoice(leftOut, candidate, candidates)
  }
  expect([...leftOut].join(', ')).toBe(expected)
})
