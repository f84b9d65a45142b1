import { expect, test } from 'vitest'
import {
  controlBandDoorLayout,
  controlBandDoorMaxWidth,
  controlBandLikelyStacks,
  controlBandMinHeight,
  minLaneWidthBesideDoors,
} from './controlBandDoors'
import { box } from './controlBandLayout'

const band = { chipWidths: [60, 80], sortLabelWidth: 40 }

test.each([
  [1, 1, 0, 140],
  [1.35, 1, 0, 176],
  [1, 2, 0, 113],
  [1, 3, 0, 72],
  [1, 3, 1, 83],
  [Number.NaN, 3, Number.NaN, 72],
])(
  'at text size %d with %d doors, %d of them only icons, a door with text is at most %d wide',
  (fontScale, doors, glyphDoors, width) => {
    expect(controlBandDoorMaxWidth(fontScale, 393, doors, glyphDoors)).toBe(width)
  },
)

test('a single door leaves room for the chips on the same line', () => {
  expect(controlBandDoorLayout({ ...band, doorWidths: [90] })).toMatchObject({
    doors: [box(15, 105)],
    lane: box(118, 308),
    fade: box(292, 308),
    chips: [box(118, 178), box(187, 267)],
    stacked: false,
    sortOwnLine: false,
  })
})

test('two doors move the chips to a line of their own', () => {
  expect(controlBandDoorLayout({ ...band, doorWidths: [120, 130] })).toMatchObject({
    doors: [box(15, 128), box(137, 250)],
    lane: box(0, 393),
    fade: box(377, 393),
    chips: [box(15, 75), box(84, 164)],
    stacked: true,
    sortOwnLine: false,
  })
})

test('three doors also move a long sort control to another line', () => {
  const doorWidths = [140, 140, 140]
  expect(controlBandDoorLayout({ ...band, doorWidths, sortLabelWidth: 150 })).toMatchObject({
    sort: { width: 167 },
    stacked: true,
    sortOwnLine: true,
  })
})

test('an icon-only door leaves more room for doors with text', () => {
  const glyphDoors = [false, true]
  expect(controlBandDoorLayout({ ...band, doorWidths: [140, 50, 140], glyphDoors }).doors).toEqual([
    box(15, 98),
    box(107, 157),
    box(166, 249),
  ])
})

test('the sort control takes up at most half of the screen', () => {
  expect(controlBandDoorLayout({ ...band, doorWidths: [90], sortLabelWidth: 250 })).toMatchObject({
    sort: { width: 196.5 },
    sortLabelTruncated: true,
    stacked: true,
  })
})

test.each([
  ['a door row needs a door', { doorWidths: [] }],
  ['not a door width: 0', { doorWidths: [0], sortLabelWidth: -1 }],
  ['not a label width: -1', { doorWidths: [90], sortLabelWidth: -1, chipWidths: [0] }],
  ['not a chip width: NaN', { doorWidths: [90], chipWidths: [Number.NaN] }],
])('refuses invalid widths with "%s"', (message, measures) => {
  expect(() => controlBandDoorLayout({ ...band, ...measures })).toThrow(message)
})

test.each([
  [0.8, 46, 96, 'one line'],
  [1.34, 56, 128.64, 'one line'],
  [1.35, 56, 129.6, 'several lines'],
  [2, 74, 168.5, 'several lines'],
  [3, 96, 168.5, 'several lines'],
])(
  'at text size %d, the band is at least %d high, its lane at least %d wide, and it probably has %s',
  (fontScale, height, lane, lines) => {
    expect(controlBandMinHeight(fontScale)).toBe(height)
    expect(minLaneWidthBesideDoors(fontScale, 393)).toBeCloseTo(lane)
    expect(controlBandLikelyStacks(fontScale)).toBe(lines === 'several lines')
  },
)
