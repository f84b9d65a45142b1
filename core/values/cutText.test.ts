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
])('cuts “%s” to %d UTF-16 units or fewer, between characters', (text, length, cut) => {
  expect(cutText(text, length)).toBe(cut)
})

test('cuts within a character only if it has too many accents', () => {
  expect(cutText(`a${'\u0301'.repeat(100)}`, 90)).toBe(`a${'\u0301'.repeat(89)}`)
})
