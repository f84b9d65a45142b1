import { expect, test } from 'vitest'
import { placeInLanes } from './lanes'

test.each([
  ['no events', {}, {}],
  ['events one after the other', { a: [0, 60], b: [60, 120] }, { a: '1 of 1', b: '1 of 1' }],
  ['events at the same time', { b: [0, 60], a: [0, 60] }, { a: '1 of 2', b: '2 of 2' }],
  [
    'events that can reuse a lane',
    { a: [0, 60], b: [30, 90], c: [70, 100], later: [100, 110] },
    { a: '1 of 2', b: '2 of 2', c: '1 of 2', later: '1 of 1' },
  ],
  [
    'a long event beside several short ones',
    { a: [0, 300], b: [0, 60], c: [30, 90], d: [60, 120] },
    { a: '1 of 3', b: '2 of 3', c: '3 of 3', d: '2 of 3' },
  ],
] as const)('places %s in lanes', (_name, times, expected) => {
  const stretches = Object.entries<readonly [number, number]>(times)
  const placed = placeInLanes(stretches.map(([id, [from, to]]) => ({ id, from, to })))
  const lanes = placed.map(({ id, lane, lanes }) => [id, `${lane + 1} of ${lanes}`])
  expect(Object.fromEntries(lanes)).toEqual(expected)
})
