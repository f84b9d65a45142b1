import { expect, test } from 'vitest'
import { personStation } from './personStation'
import { nearestFendleStation } from './stations'

test.each([
  [11.9, 'carmine'],
  [140, 'fern'],
  [359, 'magenta'],
  [1.74, 'magenta'],
  [-1, 'magenta'],
  [Number.NaN, 'vermillion'],
])('the colour for hue %d is %s', (hue, station) => {
  expect(nearestFendleStation(hue)).toBe(station)
})

test.each([
  ['', 'ochre'],
  ['abc', 'jade'],
])('the person with the id %j gets the colour %s', (id, station) => {
  expect(personStation(id)).toBe(station)
})
