import { expect, test } from 'vitest'
import { distanceLabel, haversineMeters } from './distance'
import {
  computeHomeRegion,
  computeInitialRegion,
  DEFAULT_MAP_REGION,
  isPointInRegion,
  isRegionSignificantlyDifferent,
  type MapRegion,
  recenterRegion,
  sanitizeMapRegion,
} from './mapRegion'

const region = (
  latitude: number,
  longitude: number,
  latitudeDelta: number,
  longitudeDelta = latitudeDelta,
): MapRegion => ({ latitude, longitude, latitudeDelta, longitudeDelta })
const at = (lat: number, lng: number) => ({ lat, lng })

test.each([
  ['reaching beyond the north pole', region(89, 0, 10), region(89, 0, 2, 10)],
  ['reaching beyond the south pole', region(-89, 0, 10), region(-89, 0, 2, 10)],
  ['centred on a pole', region(90, 0, 1), region(89.99975, 0, 0.0005, 1)],
  ['with all values out of range', region(95, 190, -3, 400), region(89.99975, -170, 0.0005, 170)],
  ['with a longitude of one and a half turns', region(0, 540, 1), region(0, -180, 1)],
  ['with a latitude that isn’t a number', region(Number.NaN, 0, 1), DEFAULT_MAP_REGION],
])('corrects a region %s', (_name, given, shown) => {
  expect(sanitizeMapRegion(given)).toEqual(shown)
})

test.each([
  ['no places', [], DEFAULT_MAP_REGION],
  ['only an invalid position', [at(91, 0)], DEFAULT_MAP_REGION],
  ['one place', [at(10, 20)], region(10, 20, 0.01)],
  ['two places', [at(10, 20), at(11, 22)], region(10.5, 21, 1.4, 2.8)],
  // Shows the wrong side of the earth, because only `fitRegionFor` can cross the 180th meridian.
  [
    'places on both sides of the 180th meridian',
    [at(0, 179), at(0, -179)],
    region(0, 0, 0.01, 170),
  ],
])('chooses the region for a map with %s', (_name, points, shown) => {
  const found = computeInitialRegion(points)
  for (const [name, value] of Object.entries(shown)) {
    expect(found[name as keyof MapRegion]).toBeCloseTo(value, 9)
  }
})

test('the home region is the area with the most places', () => {
  const paris = [at(48.8, 2.3), at(48.9, 2.4)]
  expect(computeHomeRegion([at(40.7, -74), ...paris])).toEqual(computeInitialRegion(paris))
  expect(computeHomeRegion([at(40.7, -74), at(51.5, -0.1)])).toEqual(region(40.7, -74, 0.01))
})

test('keeps the zoom when moving to a place, unless the map shows a very large area', () => {
  expect(recenterRegion(region(0, 0, 1), at(5, 5))).toEqual(region(5, 5, 1))
  expect(recenterRegion(region(0, 0, 2), at(5, 5))).toEqual(region(5, 5, 0.008))
})

test('finds out whether a point is in a region that crosses the 180th meridian', () => {
  expect(isPointInRegion(region(0, 179.9, 1), at(0, -179.8))).toBe(true)
  expect(isPointInRegion(region(0, 179.9, 1), at(0, -179.5))).toBe(false)
})

test.each([
  ['showing the same area isn’t a significant change', region(0, 0, 1), false],
  ['showing a slightly larger area isn’t a significant change', region(0, 0, 1.25), false],
  ['zooming in to half the width is a significant change', region(0, 0, 0.5), true],
  ['moving by more than a fifth of the map is a significant change', region(0.21, 0, 1), true],
])('%s', (_name, next, isOther) => {
  expect(isRegionSignificantlyDifferent(region(0, 0, 1), next)).toBe(isOther)
})

test('measures the distance between two points', () => {
  expect(haversineMeters(at(0, 0), at(0, 1))).toBeCloseTo(111_194.9, 0)
  expect(haversineMeters(at(0, 0), null)).toBeNaN()
})

test.each([
  [0, '0 m'],
  [4, '0 m'],
  [5, '10 m'],
  [994, '990 m'],
  [995, '1000 m'],
  [1000, '1.0 km'],
  [1250, '1.3 km'],
  [9960, '10.0 km'],
  [10_500, '11 km'],
  [-1, ''],
  [Number.NaN, ''],
])('writes %d metres as "%s"', (meters, words) => {
  expect(distanceLabel(meters)).toBe(words)
})
