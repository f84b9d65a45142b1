import { expect, test } from 'vitest'
import { offersAreaSearch, placeSearchState, pointToSearchAround } from './placeSearchState'

const place = {
  googlePlaceId: 'town:1',
  name: 'Lisbon',
  formattedAddress: null,
  lat: 1,
  lng: 2,
  existingEntityId: null,
}
const found = { available: true, results: [place] }
const nothing = { available: true, results: [] }
const search = { query: 'Lisbon', isOnline: true, isLooking: false, isError: false }

test.each([
  ['offline', { isOnline: false, answer: found }],
  ['offline', { isOnline: false, query: '  ' }],
  ['idle', { query: '  a  ', answer: found }],
  ['results', { isLooking: true, answer: found }],
  ['results', { isError: true, answer: found }],
  ['searching', { isLooking: true, answer: nothing }],
  ['searching', { answer: undefined }],
  ['error', { isError: true, answer: nothing }],
  ['no-results', { answer: nothing }],
  ['unavailable', { answer: { available: false, results: [] } }],
])('the search is in the state "%s" with %o', (state, given) => {
  expect(placeSearchState({ answer: undefined, ...search, ...given })).toBe(state)
})

const person = { lat: 0, lng: 0 }
/** A position this far north of the person. */
const away = (metres: number) => ({ lat: metres / 111_194.93, lng: 0 })

test.each([
  [person, null, false],
  [null, away(0), true],
  [person, away(1999), false],
  [person, away(2001), true],
])('a person at %o can search the area of a map at %o: %s', (person, mapCentre, offers) => {
  expect(offersAreaSearch({ person, mapCentre })).toBe(offers)
})

test('searches around the person if there is no map, but not the other way round', () => {
  expect(pointToSearchAround('area', { person, mapCentre: null })).toBe(person)
  expect(pointToSearchAround('person', { person: null, mapCentre: person })).toBeNull()
})
