import { expect, test } from 'vitest'
import { nameType } from './nameType'

test.each([
  ['short', 'Books', 170, 30],
  ['of two words', 'Kitchen renovation', 170, 26],
  ['with a long word', 'Photography', 110, 21],
  ['short, in a narrow column', 'Recipes', 100, 26],
  ['with a word of wide letters', 'Weekendhouse', 173, 21],
  ['with a word of narrow letters', 'Installation', 173, 30],
])('chooses the type size of a name: %s', (_name, name, width, fontSize) => {
  expect(nameType(name, width).fontSize).toBe(fontSize)
})
