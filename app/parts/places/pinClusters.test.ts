import type { MapRegion } from '@fendles/core/places/mapRegion'
import { expect, test } from 'vitest'
import {
  clusterCanSplit,
  clusterPins,
  pinsNearRegion,
  regionThatSplitsCluster,
} from './pinClusters'

const size = { width: 400, height: 400 }
const region = (longitudeDelta: number, longitude = 0): MapRegion => ({
  latitude: 0,
  longitude,
  latitudeDelta: longitudeDelta,
  longitudeDelta,
})
const pin = (id: string, lat: number, lng: number) => ({ id, lat, lng })
const keysOf = (pins: ReturnType<typeof pin>[], at = region(1), on = size) =>
  clusterPins(pins, at, on).map(({ key }) => key)

test.each([
  ['returns nothing without pins', [], []],
  ['skips pins at invalid positions', [pin('a', 91, 0), pin('b', 0, 181)], []],
  ['keeps a pin on the pole', [pin('a', 90, 180)], ['a']],
  ['combines pins at the same position', [pin('a', 1, 1), pin('b', 1, 1)], ['cluster:2:1npdg4e']],
  ['ignores the order of pins', [pin('b', 1, 1), pin('a', 1, 1)], ['cluster:2:1npdg4e']],
  ['keeps distant pins apart', [pin('a', 1, 1), pin('b', 1, 1.5)], ['a', 'b']],
])('%s', (_title, pins, keys) => {
  expect(keysOf(pins)).toEqual(keys)
})

test('shows all pins separately on a map without a size', () => {
  expect(keysOf([pin('a', 1, 1), pin('b', 1, 1)], region(1), { width: 0, height: 0 })).toEqual([
    'a',
    'b',
  ])
})

test('keeps clusters when the map moves or zooms slightly', () => {
  const pins = Array.from({ length: 100 }, (_, index) =>
    pin(`${index}`, 1 + Math.floor(index / 10) / 20, 1 + (index % 10) / 20),
  )
  const before = keysOf(pins)
  expect(keysOf(pins, region(1, 0.3))).toEqual(before)
  expect(keysOf(pins, region(0.95))).toEqual(before)
})

test.each([
  ['can’t separate pins at the same position', [pin('a', 1, 1), pin('b', 1, 1)], false],
  ['can’t separate pins a metre apart', [pin('a', 1, 1), pin('b', 1.00001, 1)], false],
  ['can separate pins a kilometre apart', [pin('a', 1, 1), pin('b', 1.01, 1)], true],
])('%s by zooming in', (_title, members, canSplit) => {
  const cluster = { key: '', lat: 1, lng: 1, members }
  expect(clusterCanSplit(cluster, size)).toBe(canSplit)
  const closer = clusterPins(members, regionThatSplitsCluster(cluster, size), size)
  expect(closer.length > 1).toBe(canSplit)
})

test('includes nearby pins beyond the 180th meridian', () => {
  expect(pinsNearRegion([pin('a', 0, -179.9), pin('b', 0, 170)], region(1, 179.9))).toEqual([
    pin('a', 0, -179.9),
  ])
})
