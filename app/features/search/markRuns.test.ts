import { expect, test } from 'vitest'
import { markRuns } from './markRuns'

test.each([
  ['nothing', [], 'tomato soup'],
  ['a word at the end', [{ start: 7, end: 11 }], 'tomato [soup]'],
  [
    'ranges that overlap',
    [
      { start: 0, end: 6 },
      { start: 3, end: 11 },
    ],
    '[tomato][ soup]',
  ],
  ['a range that ends beyond the text', [{ start: 7, end: 99 }], 'tomato [soup]'],
])('marks %s', (_which, ranges, marked) => {
  const runs = markRuns('tomato soup', ranges)
  expect(runs.map(({ text, isMarked }) => (isMarked ? `[${text}]` : text)).join('')).toBe(marked)
})
