import { expect, test } from 'vitest'
import { withEarlierLetters } from './earlierLetters'

test.each([
  ['are added to the text', 'Buy plu', 'Buy plu', 0, 'ms', 'Buy plums'],
  ['replace a letter that was deleted in that field', 'Buy plux', 'Buy plux', 1, 'ms', 'Buy plums'],
  ['lose the last one if Backspace was pressed since', 'Buy plu', 'Buy pl', 0, 'mx', 'Buy plum'],
  ['lose a whole emoji with one Backspace', 'Plums', 'Plum', 0, ' 🍑', 'Plums '],
  ['are deleted by Backspace before the rest of the text', 'Plums', 'Pl', 0, 's', 'Plu'],
])(
  'letters typed in another field before the page had the focus %s',
  (_what, atFocus, current, removed, text, expected) => {
    expect(withEarlierLetters(atFocus, current, { removed, text })).toBe(expected)
  },
)
