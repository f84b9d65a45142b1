import { expect, test } from 'vitest'
import { ownPlaceOf } from './ownPlace'

const note = { title: null, lat: null, lng: null, placeLabel: null, enrichment: null }
const page = (overrides: object) => ({ enrichment: JSON.stringify(overrides) })

test.each<[string, object, object | null]>([
  ['no position', { title: 'Buns' }, null],
  ['an invalid position', { lat: 91, lng: 2 }, null],
  ['a position', { lat: 57.7, lng: 11.96 }, { name: '57.7000, 11.9600', lat: 57.7, lng: 11.96 }],
  [
    'a position near a town',
    { lat: 1, lng: 2, placeLabel: 'Göteborg' },
    { name: 'Göteborg', formattedAddress: 'Göteborg' },
  ],
  [
    'the page of a place',
    {
      lat: 1,
      lng: 2,
      placeLabel: 'Oslo',
      ...page({ kind: 'Place', description: 'Kai 1', lat: 3, lng: 4, title: 'Pier' }),
    },
    { name: 'Pier', lat: 3, lng: 4, formattedAddress: 'Kai 1' },
  ],
  ['any other page', page({ kind: 'article', description: 'Kai 1' }), null],
])('finds the place of a note with %s', (_name, given, place) => {
  const found = ownPlaceOf([{ ...note, ...given }])
  if (place === null) expect(found).toBeNull()
  else expect(found).toMatchObject(place)
})
