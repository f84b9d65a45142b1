import { expect, test } from 'vitest'
import { box, boxesOverlap, controlBandLayout, laneContentWidth } from './controlBandLayout'

test('places a band’s chips and its filter and sort buttons', () => {
  const chipWidths = [60, 80, 70]
  const band = controlBandLayout({ chipWidths, sortLabelWidth: 40, filterLabelWidth: 30 })
  expect(band).toEqual({
    lane: box(0, 230),
    fade: box(214, 230),
    filter: box(243, 312),
    sort: box(321, 378),
    pinned: box(243, 378),
    chips: [box(15, 75), box(84, 164), box(173, 243)],
    visibleChips: [box(15, 75), box(84, 164), box(173, 230)],
    legibleChips: [box(15, 75), box(84, 164)],
    sortLabelTruncated: false,
  })
  expect(() =>
    controlBandLayout({ chipWidths: [0], sortLabelWidth: 40, filterLabelWidth: 30 }),
  ).toThrow('not a chip width: 0')
})

test('the scrolling row is as wide as its margin, chips and fade together', () => {
  expect(laneContentWidth([])).toBe(31)
  expect(laneContentWidth([60, 80])).toBe(180)
})

test('boxes that only touch don’t overlap', () => {
  expect(boxesOverlap(box(0, 10), box(10, 20))).toBe(false)
  expect(boxesOverlap(box(0, 10), box(9, 20))).toBe(true)
})
