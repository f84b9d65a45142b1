import { expect, test } from 'vitest'
import { partHeadings } from './partHeadings'

test.each([
  [
    ['Dough', 'Dough', 'Filling', 'Filling'],
    ['Dough', null, 'Filling', null],
  ],
  [
    ['Dough', null, undefined],
    ['Dough', '', null],
  ],
  [
    [null, 'Sauce'],
    [null, 'Sauce'],
  ],
  [
    ['Sauce', 'Sauce '],
    [null, null],
  ],
  [
    [' ', null],
    [null, null],
  ],
])('for the parts %j, shows the headings %j', (groups, headings) => {
  expect(partHeadings(groups)).toEqual(headings)
})
