import { expect, test } from 'vitest'
import { underlineTabsLayout } from './underlineTabsLayout'

const three = [80, 90, 100]

test.each([
  ['tabs that only fit with a smaller gap', 300, 12, three, { gap: 15, wrap: false }],
  ['tabs that don’t fit even with the smallest gap', 300, 16, three, { gap: 16, wrap: true }],
  ['tabs that just fit', 318, 12, three, { gap: 24, wrap: false }],
  ['one tab wider than the row', 300, 12, [320], { gap: 24, wrap: true }],
  ['one tab that fits', 300, 12, [280], { gap: 24, wrap: false }],
  ['a row not yet measured', null, 12, three, { gap: 24, wrap: false }],
  ['tabs not yet measured', 100, 12, null, { gap: 24, wrap: false }],
  ['no tabs', 300, 12, [], { gap: 24, wrap: false }],
])('lays out %s', (_case, rowWidth, minGap, tabWidths, expected) => {
  expect(underlineTabsLayout({ gap: 24, minGap, rowWidth, tabWidths })).toEqual(expected)
})
