import { expect, test } from 'vitest'
import { releaseSpeed, sheetRelease, sheetTopWhileDragging } from './sheetDrag'

const restTop = 340
const keyboardDownTop = 640

test.each([
  ['returns to its normal position when released near it', { raw: 300, speed: 0 }, 'sheet'],
  ['becomes a page when released near the top', { raw: 120, speed: 0 }, 'page'],
  ['becomes a page when flicked up', { raw: 335, speed: -900 }, 'page'],
  [
    'returns to its normal position when flicked down from near the top',
    { raw: 60, speed: 900 },
    'sheet',
  ],
  ['becomes a page if it would glide past the middle', { raw: 220, speed: -500 }, 'page'],
  ['returns to its normal position when pulled down a little', { raw: 380, speed: 0 }, 'sheet'],
  ['hides the keyboard when pulled down far', { raw: 520, speed: 0 }, 'keyboardDown'],
  ['hides the keyboard when flicked down', { raw: 360, speed: 1500 }, 'keyboardDown'],
])('a sheet %s', (_how, { raw, speed }, target) => {
  expect(sheetRelease({ raw, speed, restTop, keyboardDownTop })).toBe(target)
})

test('a sheet stays in place when flicked down if the keyboard is already hidden', () => {
  const flick = { raw: 700, speed: 3000, restTop: keyboardDownTop, keyboardDownTop }
  expect(sheetRelease(flick)).toBe('sheet')
})

test('a sheet follows the finger upwards, and less and less downwards', () => {
  const at = (raw: number) => sheetTopWhileDragging(restTop, raw)
  expect([at(-50), at(0), at(200), at(restTop)]).toEqual([0, 0, 200, restTop])
  const [little = 0, much = 0] = [at(restTop + 40) - restTop, at(restTop + 400) - restTop]
  expect(little).toBeGreaterThan(30)
  expect(much).toBeGreaterThan(little)
  expect(much).toBeLessThan(160)
})

test('a sheet doesn’t glide if the finger stopped before it was lifted', () => {
  expect([releaseSpeed(900, 16), releaseSpeed(900, 200)]).toEqual([900, 0])
})
