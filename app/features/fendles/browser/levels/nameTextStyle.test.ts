import { expect, test } from 'vitest'
import { nameTextStyle } from './nameTextStyle'

test.each([
  ['Books', 170, 30],
  ['Kitchen renovation', 170, 26],
  ['Photography', 110, 21],
  ['Recipes', 100, 26],
  // Both have twelve letters, but those of the first are wider.
  ['Weekendhouse', 173, 21],
  ['Installation', 173, 30],
])('shows "%s" in a column %i points wide with font size %i', (name, width, fontSize) => {
  expect(nameTextStyle(name, width).fontSize).toBe(fontSize)
})
