import { expect, test } from 'vitest'
import { withEarlierLetters } from './earlierLetters'

test.each([
  ['typed letters are added to the text', 'Buy plu', 'Buy plu', 0, 'ms', 'Buy plums'],
  ['a deleted letter is replaced', 'Buy plux', 'Buy plux', 1, 'ms', 'Buy plums'],
  ['a later Backspace deletes the last typed letter', 'Buy plu', 'Buy pl', 0, 'mx', 'Buy plum'],
  ['a later Backspace deletes a whole emoji', 'Plums', 'Plum', 0, ' 🍑', 'Plums '],
  [
    'several Backspaces delete the typed letters first, then the text before them',
    'Plums',
    'Pl',
    0,
    's',
    'Plu',
  ],
])(
  'when typing begins in another field, before the page has the focus, %s',
  (_what, atFocus, current, removed, text, expected) => {
    expect(withEarlierLetters(atFocus, current, { removed, text })).toBe(expected)
  },
)
