import { expect, test } from 'vitest'
import { withEarlierLetters } from './earlierLetters'

test.each([
  ['come after the words', 'Buy plu', 'Buy plu', 0, 'ms', 'Buy plums'],
  ['take back some of the words', 'Buy plux', 'Buy plux', 1, 'ms', 'Buy plums'],
  ['lose the last one, which was deleted since', 'Buy plu', 'Buy pl', 0, 'mx', 'Buy plum'],
  ['lose a whole emoji', 'Plums', 'Plum', 0, ' 🍑', 'Plums '],
  ['are all deleted since, and some words too', 'Plums', 'Pl', 0, 's', 'Plu'],
])(
  'letters typed in another field before the page had the focus %s',
  (_what, atFocus, now, removed, text, expected) => {
    expect(withEarlierLetters(atFocus, now, { removed, text })).toBe(expected)
  },
)
