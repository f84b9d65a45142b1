import { expect, test } from 'vitest'
import { partHeadings } from './partHeadings'

test.each([
  [
    'a heading above the first line of each part',
    ['Dough', 'Dough', 'Filling', 'Filling'],
    ['Dough', null, 'Filling', null],
  ],
  [
    'an empty heading where a part is followed by lines without one',
    ['Dough', null, undefined],
    ['Dough', '', null],
  ],
  ['no heading above lines without a part that come first', [null, 'Sauce'], [null, 'Sauce']],
  ['no headings if all lines are in one part', ['Sauce', 'Sauce '], [null, null]],
  ['no headings if no line is in a part', [' ', null], [null, null]],
])('shows %s', (_case, groups, headings) => {
  expect(partHeadings(groups)).toEqual(headings)
})
