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
])('headings of the parts %j', (groups, headings) => {
  expect(partHeadings(groups)).toEqual(headings)
})
