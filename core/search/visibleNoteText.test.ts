import { expect, test } from 'vitest'
import { couldMatchHiddenText } from './visibleNoteText'

test.each([
  ['room 2', true],
  ['a;b', true],
  ['Attach', true],
  ['01a0-7b', true],
  ['room 1 (a) 45678', false],
  ['', false],
])('%j could match hidden text: %s', (query, could) => {
  expect(couldMatchHiddenText(query)).toBe(could)
})
