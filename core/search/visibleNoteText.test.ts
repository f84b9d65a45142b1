import { expect, test } from 'vitest'
import { couldMatchHiddenText } from './visibleNoteText'

// A single character of "&#32;" in the query is enough, such as "2" or ";".
test.each(['room 2', 'a;b', 'Attach', '01a0-7b'])(
  '%j could match hidden text such as "&#32;" or "fendles://attachment/01a0-7b"',
  (query) => {
    expect(couldMatchHiddenText(query)).toBe(true)
  },
)

test.each(['room 1 (a) 45678', ''])('%j can’t match hidden text', (query) => {
  expect(couldMatchHiddenText(query)).toBe(false)
})
