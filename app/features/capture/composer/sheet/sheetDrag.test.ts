import { expect, test } from 'vitest'
import { releaseSpeed, sheetRelease, sheetTopWhileDragging } from './sheetDrag'

const restTop = 340
const keyboardDownTop = 640

test.each([
  ['let go near its rest', { raw: 300, speed: 0 }, 'sheet'],
  ['let go near the top', { raw: 120, speed: 0 }, 'page'],
  ['flicked up from its rest', { raw: 335, speed: -900 }, 'page'],
  ['flicked down from near the top', { raw: 60, speed: 900 }, 'sheet'],
  ['moving up slowly, but gliding past the middle', { raw: 220, speed: -500 }, 'page'],
  ['pulled down a little', { raw: 380, speed: 0 }, 'sheet'],
  ['pulled down to the keyboard', { raw: 520, speed: 0 }, 'keyboardDown'],
  ['flicked down from its rest', { raw: 360, speed: 1500 }, 'keyboardDown'],
])('chooses where to put a sheet %s', (_how, { raw, speed }, target) => {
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
