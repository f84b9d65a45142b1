import { expect, test } from 'vitest'
import { atomOf, scanTimes } from './clockTimes'

test.each([
  ['13', undefined, 'pm', null],
  ['24', undefined, undefined, null],
  ['0', undefined, undefined, { hour: 0, minute: 0, half: null, twentyFour: true }],
  ['09', '30', undefined, { hour: 9, minute: 30, half: null, twentyFour: true }],
  ['9', '30', undefined, { hour: 9, minute: 30, half: null, twentyFour: false }],
  ['12', undefined, 'A.M.', { hour: 12, minute: 0, half: 'am', twentyFour: false }],
])('hour %s, minute %s, %s', (hour, minute, meridiem, atom) => {
  expect(atomOf(hour, minute, meridiem)).toEqual(atom)
})

test.each([
  ['Walk 9:30-11', ['9:30-11']],
  ['at 7pm or between 2 and 4', ['at 7pm', 'between 2 and 4']],
  ['2 and 3', []],
  ['for 2-3', []],
  ['from 5-6 people', []],
  ['7', []],
  ['from 7', []],
  ['at 7', ['at 7']],
  ['at 7 people', []],
  ['7pm, 7:15 and noon', ['7pm', '7:15', 'noon']],
  ['7amazing 2024-05-03 3/4 x7pm 7:155', []],
  ['2-4', []],
])('the times of %j', (text, times) => {
  const found = scanTimes(text, [], false)
  expect(found.map(({ run }) => text.slice(run.start, run.end))).toEqual(times)
})

test('a bare range needs a text that says when, and taken words stay taken', () => {
  expect(scanTimes('2-4', [], true)).toHaveLength(1)
  expect(scanTimes('2-4', [{ start: 2, end: 3 }], true)).toHaveLength(0)
})
