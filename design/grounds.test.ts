import { expect, test } from 'vitest'
import {
  followHourDetail,
  moodForHour,
  parseGroundPreference,
  serializeGroundPreference,
} from './grounds'

test.each([
  [null, 'plain'],
  ['auto', 'auto'],
  ['Auto', 'plain'],
  ['mood:night', 'mood:night'],
  ['weather:dawn', 'mood:dawn'],
  ['mood:plain', 'plain'],
  ['mood:Dusk', 'plain'],
  ['custom:370', 'custom:10'],
  ['custom:-30', 'custom:330'],
  ['custom:12.5', 'custom:13'],
  ['custom:359.6', 'custom:0'],
  ['custom: 42 ', 'custom:42'],
  ['custom:', 'plain'],
  ['custom: ', 'plain'],
  ['custom:blue', 'plain'],
  ['custom:Infinity', 'plain'],
])('the stored background setting %j is read as %j', (text, kept) => {
  expect(serializeGroundPreference(parseGroundPreference(text))).toBe(kept)
})

test.each([
  [-1, 'night'],
  [4.99, 'night'],
  [5, 'dawn'],
  [10, 'dawn'],
  [11, 'meadow'],
  [16, 'meadow'],
  [17, 'dusk'],
  [20, 'dusk'],
  [21, 'night'],
  [29, 'dawn'],
  [Number.NaN, 'night'],
])('the background at hour %d is “%s”', (hour, mood) => {
  expect(moodForHour(hour)).toBe(mood)
})

test.each([
  [0, 'Night until 5am'],
  [10, 'Dawn until 11am'],
  [11, 'Meadow until 5pm'],
  [20, 'Dusk until 9pm'],
  [23, 'Night until 5am'],
])('at %d:00 the setting “Follow the hour” says “%s”', (hour, detail) => {
  expect(followHourDetail(hour)).toBe(detail)
})
