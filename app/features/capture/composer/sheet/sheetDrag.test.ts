import { expect, test } from 'vitest'
import { releaseSpeed, sheetRelease, sheetTopWhileDragging } from './sheetDrag'

const restTop = 340
const keyboardDownTop = 640

test.each([
  ['let go near its normal position returns there', { raw: 300, speed: 0 }, 'sheet'],
  ['let go near the top becomes a page', { raw: 120, speed: 0 }, 'page'],
  ['flicked up becomes a page', { raw: 335, speed: -900 }, 'page'],
  [
    'flicked down from near the top returns to its normal position',
    { raw: 60, speed: 900 },
    'sheet',
  ],
  ['that would glide past the middle becomes a page', { raw: 220, speed: -500 }, 'page'],
  ['pulled down a little returns to its normal position', { raw: 380, speed: 0 }, 'sheet'],
  ['pulled down far hides the keyboard', { raw: 520, speed: 0 }, 'keyboardDown'],
  ['flicked down hides the keyboard', { raw: 360, speed: 1500 }, 'keyboardDown'],
])('a sheet %s', (_how, { raw, speed }, target) => {
  expect(sheetRelease({ raw, speed, restTop, keyboardDownTop })).toBe(target)
})

test('stays in place without a keyboard when flicked down', () => {
  const flick = { raw: 700, speed: 3000, restTop: keyboardDownTop, keyboardDownTop }
  expect(sheetRelease(flick)).toBe('sheet')
})

test('follows the finger upwards, and less and less downwards', () => {
  const at = (raw: number) => sheetTopWhileDragging(restTop, raw)
  expect([at(-50), at(0), at(200), at(restTop)]).toEqual([0, 0, 200, restTop])
  const [little = 0, much = 0] = [at(restTop + 40) - restTop, at(restTop + 400) - restTop]
  expect(little).toBeGreaterThan(30)
  expect(much).toBeGreaterThan(little)
  expect(much).toBeLessThan(160)
})

test('has no speed after the finger has rested', () => {
  expect([releaseSpeed(900, 16), releaseSpeed(900, 200)]).toEqual([900, 0])
})
