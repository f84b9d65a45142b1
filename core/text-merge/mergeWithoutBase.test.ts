import { expect, test } from 'vitest'
import { planWithoutBase } from './mergeWithoutBase'

test.each([
  ['words added', 'See Bob', 'See Bob today', 7, 'See Bob today'],
  ['typed and other words deleted', 'typed words and more', 'typed', 11, 'typed words'],
  [
    'a typed word replaced',
    'See Bob on Tuesday',
    'See Bob on Monday',
    18,
    'See Bob on Tuesday\nSee Bob on Monday',
  ],
  ['a typed first line replaced', 'Tuesday\nend', 'Monday\nend', 11, 'Tuesday\nMonday\nend'],
  [
    'a word replaced outside the typed text',
    'See Bob on Tuesday',
    'See Bob on Monday',
    11,
    'See Bob on Monday',
  ],
  ['no changes', 'a', 'a', 1, 'a'],
])('merges without a base: %s', (_name, current, wanted, typedUpTo, result) => {
  expect(planWithoutBase(current, wanted, [[0, typedUpTo]]).result).toBe(result)
})
