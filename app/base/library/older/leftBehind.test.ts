import { expect, test } from 'vitest'
import { leftBehindRows, withLeftBehind } from './leftBehind'

const nothing = { isUnreadable: false, filesLeftBehind: [], rowsRefused: {} }

test.each([
  ['nothing', {}, [], null],
  ['one note', { rowsRefused: { items: 1 } }, ['1 note not moved'], '1 not moved'],
  [
    'notes and something else',
    { rowsRefused: { items: 3, categories: 1 } },
    ['3 notes and 1 other change not moved'],
    '4 not moved',
  ],
  [
    'files and other things',
    { filesLeftBehind: ['a'], rowsRefused: { categories: 1, entities: 1 } },
    ['1 upload not moved', '2 other changes not moved'],
    '3 not moved',
  ],
  [
    'unreadable data',
    { isUnreadable: true },
    ['Notes on this phone not read'],
    'Check your last changes',
  ],
])('describes what couldn’t be moved from the older library: %s', (_what, left, titles, end) => {
  const report = { ...nothing, ...left }
  expect(leftBehindRows(report).map(({ title }) => title)).toEqual(titles)
  expect(withLeftBehind(null, report)?.text ?? null).toBe(end)
  const urgent = { text: '2 not taken', emphatic: true }
  expect(withLeftBehind(urgent, report)).toBe(urgent)
})
