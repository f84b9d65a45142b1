import { expect, test } from 'vitest'
import { chipAccessibility, filterChipAccessibility } from './chipAccessibility'
import { chipScrollTarget } from './chipScrollTarget'
import { fendleChipColour } from './fendleChipColour'
import { paperShift } from './paperShift'

test.each([
  [-1, 'teal'],
  [7, 'green'],
  ['', 'blue'],
  ['a', 'green'],
  ['abc', 'blue'],
  ['0198c0de-0000-7000-8000-000000000001', 'blue'],
])('gives the fendle %j the colour %s', (id, colour) => {
  expect(fendleChipColour(id, ['blue', 'green', 'ochre', 'pink', 'clay', 'teal'])).toBe(colour)
})

test.each([
  ['Recipes', 'Recipes filter', 'Recipes'],
  [' All\n fendles ', 'All fendles filter', 'All fendles'],
  ['Colour Filters', 'Colour Filters', 'Colour Filters'],
  ['Prefilters', 'Prefilters filter', 'Prefilters'],
  ['  ', 'filter', undefined],
])(
  'a screen reader reads a filter chip %j as %j, and an ordinary chip as %j',
  (label, asFilter, asChip) => {
    expect(filterChipAccessibility(label, true)['aria-label']).toBe(asFilter)
    expect(chipAccessibility(label, true)['aria-label']).toBe(asChip)
  },
)

test.each([
  ['doesn’t scroll if the chip is already visible', { x: 40, width: 60 }, 0, null],
  ['scrolls to a chip that is cut off at the end', { x: 280, width: 60 }, 0, 55],
  ['scrolls to a chip that is cut off at the start', { x: 100, width: 60 }, 120, 85],
  ['scrolls all the way back for the first chip', { x: 0, width: 60 }, 30, 0],
  ['doesn’t scroll before the chip is laid out', undefined, 0, null],
])('%s', (_case, chip, offset, target) => {
  expect(chipScrollTarget({ chip, offset, width: 300, edgeInset: 15 })).toBe(target)
})

test.each([
  [0, 0],
  [45, 5],
  [-5, 15],
])('for a scroll position of %d, moves the dots of the background by %d', (offset, shift) => {
  expect(paperShift(offset)).toBe(shift)
})
