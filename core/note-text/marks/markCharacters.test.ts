import { expect, test } from 'vitest'
import { withoutMarkCharacters } from './markCharacters'

test.each([
  ['a ++b++\n=={pink}c== d', 'a b\nc d'],
  ['`a ++b++`', '`a ++b++`'],
  ['\\++a++', '\\++a++'],
  ['https://example.com/++a++ and ++b++', 'https://example.com/++a++ and b'],
  ['no signs', 'no signs'],
])('%s without its signs', (text, expected) => {
  expect(withoutMarkCharacters(text)).toBe(expected)
})

test('separators inside signs are looked through', () => {
  expect(withoutMarkCharacters('++|plum| tree++', '|')).toBe('|plum| tree')
})
