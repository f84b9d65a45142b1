import { expect, test } from 'vitest'
import { textFromElsewhere } from './textFromElsewhere'

test.each([
  [
    'lines within a paragraph',
    'Ada\vMain St 4\u2028Rome\u2029Italy',
    'Ada\nMain St 4\nRome\nItaly',
  ],
  ['the marks around a form’s field', 'Dear \u0004Mr. Yee\u0005,\tHi', 'Dear Mr. Yee,\tHi'],
  [
    'no-break spaces between words',
    'Keep\u00a0the\u00a0**bar**\u00a0low\u00a0! 10\u00a0km',
    'Keep the **bar** low\u00a0! 10\u00a0km',
  ],
])('%s', (_, text, note) => {
  expect(textFromElsewhere(text)).toBe(note)
})
