import { expect, test } from 'vitest'
import { daysAgoPhrase } from './daysAgoPhrase'

test.each([
  [-0.1, 'today'],
  [0.9, 'today'],
  [1.9, 'yesterday'],
  [20.9, '20 days ago'],
  [21, '3 weeks ago'],
  [60, '9 weeks ago'],
  [61, '2 months ago'],
])('calls %d days ago "%s"', (days, phrase) => {
  expect(daysAgoPhrase(days)).toBe(phrase)
})
