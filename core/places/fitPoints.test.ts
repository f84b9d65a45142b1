import { expect, test } from 'vitest'
import { canFitBetter, fitRegionFor, shortestLongitudeArc } from './fitPoints'
import { groupNearbyPoints } from './groupNearbyPoints'
import type { MapRegion } from './mapRegion'

const size = { width: 400, height: 400 }
const at = (lat: number, lng: number) => ({ lat, lng })

test.each([
  [[170, -170], 170, 20],
  [[-10, 0, 10], -10, 20],
  [[0, 90, 180, -90], -90, 270],
  [[5, 5], 5, 0],
])(
  'the shortest arc through the longitudes %j begins at %d and spans %d degrees',
  (longitudes, start, span) => {
    expect(shortestLongitudeArc(longitudes)).toEqual({ start, span })
  },
)

const [FIJI, HAWAII] = [at(-18, 178), at(21, -157)]
const [AUCKLAND, LONDON, PARIS, ROME] = [at(-37, 175), at(51, 0), at(49, 2), at(42, 12)]

test.each([
  ['returns no region for an invalid position', [at(91, 0)], null],
  [
    'shows a single place from close up',
    [LONDON],
    { latitude: 51, longitude: 0, longitudeDelta: 0.008 },
  ],
  [
    'shows the Pacific if the shortest way crosses it',
    [FIJI, HAWAII],
    { latitude: 1.5, longitude: -169.5, longitudeDelta: 35 },
  ],
  // A map of all four would have to be 245° wide, but the maximum is 170°.
  [
    'shows where most places are if they are too far apart',
    [AUCKLAND, LONDON, PARIS, ROME],
    { longitude: 6, longitudeDelta: 170 },
  ],
])('%s', (_name, points, region) => {
  const fitted = fitRegionFor(points, size)
  if (region === null) expect(fitted).toBeNull()
  for (const [name, value] of Object.entries(region ?? {})) {
    expect(fitted?.[name as keyof MapRegion]).toBeCloseTo(value, 6)
  }
})

const region = (latitudeDelta: number, longitude = 0): MapRegion => ({
  latitude: 0,
  longitude,
  latitudeDelta,
  longitudeDelta: latitudeDelta,
})

test.each([
  ['offers to fit all points if one of their pins is partly cut off', region(1, 0.18), true],
  ['offers to fit all points if they are shown from far away', region(5), true],
  ['doesn’t offer to fit the points if the map already does', region(1), false],
  [
    'doesn’t offer to fit the points if the map is zoomed in only a little too far',
    region(1.3 ** -1),
    false,
  ],
  [
    'doesn’t offer to fit the points if the map shows the same region with 360° added to its longitude',
    region(1, 360),
    false,
  ],
])('%s', (_name, visibleRegion, isOffered) => {
  const points = [at(0, -0.3), at(0, 0.3)]
  expect(canFitBetter(points, { region: visibleRegion, size }, region(1))).toBe(isOffered)
})

test('groups places that are at most 10 metres from the first one', () => {
  const metres = (north: number) => at(north / 111_194.93, 0)
  const [first, near, further] = [metres(0), metres(8), metres(16)]
  expect(groupNearbyPoints([first, near, further])).toEqual([[first, near], [further]])
})
