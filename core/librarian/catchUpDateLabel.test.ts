import { expect, test } from 'vitest'
import { catchUpDateLabel } from './catchUpDateLabel'

test.each([
  ['2026-12-04T21:00:00Z', 'Last night · 4 Dec'],
  ['2026-12-04T12:00:00Z', '4 Dec'],
  ['2026-12-05T02:00:00Z', 'Today · 5 Dec'],
])('on 5 December, describes %s as "%s"', (time, label) => {
  expect(catchUpDateLabel(time, new Date('2026-12-05T09:00:00Z'), 'UTC')).toBe(label)
})
