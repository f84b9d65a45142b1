import { expect, test } from 'vitest'
import {
  heightWhilePinching,
  STEPS,
  stepAfterPinch,
  stepHeightsFor,
  stepOpacity,
} from './monthZoom'

/** The height of a week at each zoom step. */
const heights = { 1: 70, 2: 110, 3: 210 }
const minHeights = { 1: 50, 2: 60, 3: 71 }

test.each([
  [
    'a slow pinch that gets less than halfway to the next step keeps the step',
    { from: 1, height: 89, speed: 0.1 },
    1,
  ],
  ['a slow pinch that gets halfway goes to the next step', { from: 1, height: 90, speed: 0.1 }, 2],
  [
    'a quick pinch goes to the next step, however short it is',
    { from: 1, height: 72, speed: 4 },
    2,
  ],
  ['a long pinch can skip a step', { from: 1, height: 170, speed: 4 }, 3],
  ['a pinch that is quickly reversed keeps the step', { from: 2, height: 112, speed: -4 }, 2],
  ['a quick pinch can’t go beyond the last step', { from: 3, height: 220, speed: 4 }, 3],
] as const)('%s', (_pinch, at, step) => {
  expect(stepAfterPinch(at, heights)).toBe(step)
})

test('each zoom step has taller weeks than the one before, even on a tiny screen, and shows only its own contents', () => {
  expect(stepHeightsFor(0, minHeights)).toEqual(minHeights)
  expect(stepHeightsFor(0, { 1: 50, 2: 50, 3: 40 })).toEqual({ 1: 50, 2: 51, 3: 52 })
  for (const step of STEPS) {
    const shown = STEPS.filter((one) => stepOpacity(one, heights[step], heights) > 0)
    expect(shown).toEqual([step])
    expect(stepOpacity(step, heights[step], heights)).toBe(1)
  }
})

test('follows the fingers, but only slightly beyond the smallest and largest height', () => {
  expect(heightWhilePinching(150, heights)).toBe(150)
  expect(heightWhilePinching(20, heights)).toBeLessThan(70)
  expect(heightWhilePinching(0, heights)).toBeGreaterThan(56)
  expect(heightWhilePinching(5000, heights)).toBeLessThan(252)
})
