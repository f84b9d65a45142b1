import { expect, test } from 'vitest'
import { type PortionChoice, portionsOf, shownPortion } from './portions'

test.each<[number | null, PortionChoice[]]>([
  [4, ['half', 'one', 'two', 'whole']],
  [2, ['half', 'one', 'two']],
  [1.5, ['half', 'one', 'whole']],
  [1, ['half', 'one']],
  [0.5, ['half']],
  [null, ['whole']],
  [Number.NaN, ['whole']],
])('a recipe for %s servings offers the portions %j', (servings, offered) => {
  expect(portionsOf(servings)).toEqual(offered)
})

test.each<[PortionChoice | null, number | null, PortionChoice]>([
  [null, 4, 'one'],
  [null, null, 'whole'],
  ['whole', 2, 'two'],
  ['two', 1, 'one'],
  ['one', 0.5, 'half'],
  ['whole', 0.5, 'half'],
])(
  'with the portion "%s" chosen, a recipe for %s servings shows the portion "%s"',
  (wanted, servings, portion) => {
    expect(shownPortion(wanted, servings)).toBe(portion)
  },
)
