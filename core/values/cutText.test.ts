import { expect, test } from 'vitest'
import { cutText } from './cutText'

test.each([
  ['abc', 3, 'abc'],
  ['abc', 0, ''],
  ['a🎂b', 2, 'a'],
  ['🇩🇪🇫🇷', 6, '🇩🇪'],
  ['🇩🇪🇫🇷🇮🇹', 8, '🇩🇪🇫🇷'],
  ['a👩‍👧‍👦', 7, 'a'],
  ['a👍🏽b', 3, 'a'],
  ['👩‍👧', 3, ''],
  ['ae\u0301', 2, 'a'],
  ['a\u0301'.repeat(2), 2, 'a\u0301'],
  [`a${'\u0301'.repeat(100)}`, 90, `a${'\u0301'.repeat(89)}`],
])('cuts %s to %d', (text, length, cut) => {
  expect(cutText(text, length)).toBe(cut)
})
