import { expect, test } from 'vitest'
import { buildHighlightSegments } from './highlightSegments'

test.each([
  ['', [], []],
  ['no date', [], ['no date']],
  ['Friday', [{ start: 0, end: 6 }], ['*Friday']],
  [
    'at 7 on Friday, then',
    [
      { start: 0, end: 4 },
      { start: 8, end: 14 },
    ],
    ['*at 7', ' on ', '*Friday', ', then'],
  ],
])('splits %j at its dates', (text, highlights, cut) => {
  const segments = buildHighlightSegments(text, highlights)
  expect(segments.map((segment) => (segment.isDate ? '*' : '') + segment.text)).toEqual(cut)
})
