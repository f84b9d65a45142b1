import { computeHomeRegion, type MapRegion } from '@fendles/core/places/mapRegion'
import { expect, test } from 'vitest'
import { encodeSavedRegion, hasRegionMoved, resolveStartRegion } from './mapViewport'

const lisbon: MapRegion = {
  latitude: 38.7,
  longitude: -9.1,
  latitudeDelta: 0.2,
  longitudeDelta: 0.1,
}
const inLisbon = { lat: 38.71, lng: -9.14 }
const inOslo = { lat: 59.9, lng: 10.7 }
const saved = encodeSavedRegion(lisbon)

test.each([
  ['the map opens where it was left', saved, [inLisbon, inOslo], { whole: lisbon }],
  [
    'the map opens where it was left, although there are no places yet',
    saved,
    [],
    { whole: lisbon },
  ],
  [
    'the map opens at the places if none of them is where it was left',
    saved,
    [inOslo],
    { fit: computeHomeRegion([inOslo]) },
  ],
  [
    'the map opens at the places the first time',
    null,
    [inOslo],
    { fit: computeHomeRegion([inOslo]) },
  ],
  [
    'the map opens at the places if a later version stored the region',
    saved.replace('"v":1', '"v":2'),
    [inLisbon],
    { fit: computeHomeRegion([inLisbon]) },
  ],
  [
    'the map opens at the places if the stored region is beyond the pole',
    saved.replace('38.7', '95'),
    [inLisbon],
    { fit: computeHomeRegion([inLisbon]) },
  ],
  [
    'the map opens at the places if the stored region has no height',
    saved.replace('0.2', '0'),
    [inLisbon],
    { fit: computeHomeRegion([inLisbon]) },
  ],
  [
    'the map opens at the places if the stored text isn’t a region',
    '[1]',
    [inLisbon],
    { fit: computeHomeRegion([inLisbon]) },
  ],
])('%s', (_name, stored, points, region) => {
  expect(resolveStartRegion(stored, points)).toEqual(region)
})

test.each([
  ['ignores a tiny move of the map', { latitude: 38.709 }, false],
  ['notices that the map was moved north', { latitude: 38.711 }, true],
  ['notices that the map was moved west', { longitude: -9.106 }, true],
  ['notices that the map was zoomed', { latitudeDelta: 0.211 }, true],
])('%s', (_name, change, isMoved) => {
  expect(hasRegionMoved(lisbon, { ...lisbon, ...change })).toBe(isMoved)
})
