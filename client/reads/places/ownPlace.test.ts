import { expect, test } from 'vitest'
import { ownPlaceOf } from './ownPlace'

const note = { title: null, lat: null, lng: null, placeLabel: null, enrichment: null }
const page = (overrides: object) => ({ enrichment: JSON.stringify(overrides) })

test.each<[string, object, object | null]>([
  ['finds no place without a position or an address', { title: 'Buns' }, null],
  ['ignores an invalid position', { lat: 91, lng: 2 }, null],
  [
    'names a place after its coordinates if nothing else is known',
    { lat: 57.7, lng: 11.96 },
    { name: '57.7000, 11.9600', lat: 57.7, lng: 11.96 },
  ],
  [
    'names a place after its town',
    { lat: 1, lng: 2, placeLabel: 'Göteborg' },
    { name: 'Göteborg', formattedAddress: 'Göteborg' },
  ],
  [
    'prefers the place that the note’s web page is about',
    {
      lat: 1,
      lng: 2,
      placeLabel: 'Oslo',
      ...page({ kind: 'Place', description: 'Kai 1', lat: 3, lng: 4, title: 'Pier' }),
    },
    { name: 'Pier', lat: 3, lng: 4, formattedAddress: 'Kai 1' },
  ],
  [
    'ignores the description of a web page that isn’t about a place',
    page({ kind: 'article', description: 'Kai 1' }),
    null,
  ],
])('%s', (_name, given, place) => {
  const found = ownPlaceOf([{ ...note, ...given }])
  if (place === null) expect(found).toBeNull()
  else expect(found).toMatchObject(place)
})
