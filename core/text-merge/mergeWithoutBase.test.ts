import { expect, test } from 'vitest'
import { planWithoutBase } from './mergeWithoutBase'

test.each([
  ['adds new words', 'See Bob', 'See Bob today', 7, 'See Bob today'],
  [
    'deletes only words that weren’t typed on a device',
    'typed words and more',
    'typed',
    11,
    'typed words',
  ],
  [
    'keeps both lines if a typed word would be replaced',
    'See Bob on Tuesday',
    'See Bob on Monday',
    18,
    'See Bob on Tuesday\nSee Bob on Monday',
  ],
  [
    'adds the new version of a typed line directly below it',
    'Tuesday\nend',
    'Monday\nend',
    11,
    'Tuesday\nMonday\nend',
  ],
  [
    'replaces a word that wasn’t typed',
    'See Bob on Tuesday',
    'See Bob on Monday',
    11,
    'See Bob on Monday',
  ],
  ['leaves equal texts as they are', 'a', 'a', 1, 'a'],
  ['keeps the line breaks of the current text', 'a\r\nb', 'a\nb\nc', 4, 'a\r\nb\r\nc'],
])('a merge without a base %s', (_what, current, wanted, typedUpTo, result) => {
  expect(planWithoutBase(current, wanted, [[0, typedUpTo]]).result).toBe(result)
})
