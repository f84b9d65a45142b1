import { expect, test } from 'vitest'
import {
  cleanPlaceName,
  conciseAddressPart,
  isMissingCoordinates,
  placeAddressPart,
  placeHeroCoords,
} from './placeWording'

const place = (name: string, formattedAddress: string | null) => ({ name, formattedAddress })

test.each([
  ['Corner Café · 12 Oak St', '12 Oak St, Springfield', 'Corner Café'],
  ['Corner Café · 12 OAK st', '12 Oak St', 'Corner Café'],
  ['Corner Café · 12 Oak St', 'Springfield', 'Corner Café · 12 Oak St'],
  ['Corner Café · 12 Oak', '12 Oakwood', 'Corner Café · 12 Oak'],
  [' · 12 Oak St', '12 Oak St', '· 12 Oak St'],
  ['Corner Café · Bar', null, 'Corner Café · Bar'],
])('the place %j at the address %j is called %j', (name, address, clean) => {
  expect(cleanPlaceName(place(name, address))).toBe(clean)
})

test.each([
  ['Oak Hall', 'oak hall', null],
  ['Oak Hall', 'Oak Hall, 1 Main St', '1 Main St'],
  ['Oak Hall', 'Oak Hallway, 1 Main St', 'Oak Hallway, 1 Main St'],
  ['Oak Hall', 'Oak Hall,', null],
  ['', '1 Main St', '1 Main St'],
  ['Oak Hall', ' ', null],
])('next to the name "%s", the address "%s" is written as %s', (name, address, part) => {
  expect(placeAddressPart(place(name, address))).toBe(part)
})

test.each([
  ['12 Oak St, Springfield, IL 62701, USA', '12 Oak St, Springfield, IL'],
  ['1 Main St, Springfield, IL 62701-1234', '1 Main St, Springfield, IL'],
  ['1 Main St, Springfield, il 62701', '1 Main St, Springfield, il 62701'],
  ['Hafen 1, 20457 Hamburg', 'Hafen 1, 20457 Hamburg'],
])('lists show the address %s as %s', (address, short) => {
  expect(conciseAddressPart(place('Oak Hall', address))).toBe(short)
})

test.each([
  ['a café at a valid position has coordinates', { lat: 1, lng: 2 }, { lat: 1, lng: 2 }, false],
  ['a café at an invalid latitude is missing its coordinates', { lat: 91, lng: 2 }, null, true],
  ['a café without a position is missing its coordinates', { lat: null, lng: null }, null, true],
  [
    'a country’s coordinates are ignored, and never count as missing',
    { lat: 1, lng: 2, placeClass: 'country' },
    null,
    false,
  ],
])('%s', (_name, where, point, isMissing) => {
  expect(placeHeroCoords(where)).toEqual(point)
  expect(isMissingCoordinates(where)).toBe(isMissing)
})
