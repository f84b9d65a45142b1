import { expect, test } from 'vitest'
import { highlightedTabIndex, underlineGeometry } from './underline'

test.each([
  [-0.4, 0],
  [0.49, 0],
  [0.5, 1],
  [1.5, 2],
  [2.7, 2],
])('with the pager at %d, the tab with index %d is highlighted', (position, index) => {
  expect(highlightedTabIndex(position, 3)).toBe(index)
})

const first = { left: 0, top: 0, width: 60, height: 40 }
const beside = { left: 84, top: 0.5, width: 100, height: 40 }
const below = { left: 0, top: 40, width: 100, height: 40 }

test.each([
  ['the underline slides between two tabs', 0.25, { left: 21, width: 70, top: 39, opacity: 1 }],
  ['the underline arrives at the second tab', 1, { left: 84, width: 100, top: 39.5, opacity: 1 }],
  [
    'the underline doesn’t move past the first tab',
    -0.3,
    { left: 0, width: 60, top: 39, opacity: 1 },
  ],
  [
    'the underline doesn’t move past the last tab',
    1.6,
    { left: 84, width: 100, top: 39.5, opacity: 1 },
  ],
])('on one line of tabs, %s', (_what, position, expected) => {
  expect(underlineGeometry([first, beside], position)).toEqual(expected)
})

test.each([
  [0.25, { left: 0, width: 60, top: 39, opacity: 0.5 }],
  [0.5, { left: 0, width: 100, top: 79, opacity: 0 }],
  [0.75, { left: 0, width: 100, top: 79, opacity: 0.5 }],
])(
  'between tabs on two lines, the underline fades out and in again (pager at %d)',
  (position, expected) => {
    expect(underlineGeometry([first, below], position)).toEqual(expected)
  },
)

test('there is no underline before the tabs have been measured', () => {
  expect(underlineGeometry([], 1)).toEqual({ left: 0, top: 0, width: 0, opacity: 0 })
})
