import { expect, test } from 'vitest'
import { peekHeight, railStopHeights } from './railStopHeights'

test.each([
  ['a phone', { pageHeight: 852, barHeight: 103, restingHeight: 200 }, [200, 469, 741]],
  ['a small phone', { pageHeight: 568, barHeight: 64, restingHeight: 260 }, [227, 312, 496]],
  [
    'a very short window, where it is never half open',
    { pageHeight: 150, barHeight: 64, restingHeight: 200 },
    [60, 78],
  ],
])('finds the heights of the closed, half-open and open rail on %s', (_window, room, heights) => {
  expect(railStopHeights(room)).toEqual(heights)
})

test.each([
  ['a card with more rows than fit', [64, 128, 192], 128],
  ['a short card', [64], 64],
  ['a card whose first row is too tall', [180, 360], 112],
  ['a card without rows', [], 112],
])('finds how much a closed rail shows of %s', (_card, rowEnds, height) => {
  expect(peekHeight(rowEnds)).toBe(height)
})
