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
  ['offline', 'without a network, even with earlier results', { isOnline: false, answer: found }],
  ['offline', 'without a network, even if nothing was typed', { isOnline: false, query: '  ' }],
  ['idle', 'if only one letter was typed', { query: '  a  ', answer: found }],
  ['results', 'while earlier results are updated', { isLooking: true, answer: found }],
  ['results', 'if updating earlier results fails', { isError: true, answer: found }],
  [
    'searching',
    'while searching again after finding nothing',
    { isLooking: true, answer: nothing },
  ],
  ['searching', 'before the first answer', { answer: undefined }],
  ['error', 'if a search fails without earlier results', { isError: true, answer: nothing }],
  ['no-results', 'if nothing was found', { answer: nothing }],
  ['unavailable', 'if the server can’t search', { answer: { available: false, results: [] } }],
])('the state is "%s" %s', (state, _when, given) => {
  expect(placeSearchState({ answer: undefined, ...search, ...given })).toBe(state)
})

const person = { lat: 0, lng: 0 }
/** A position this far north of the person. */
const away = (metres: number) => ({ lat: metres / 111_194.93, lng: 0 })

test.each([
  ['doesn’t offer', 'if no map is shown', person, null],
  ['offers', 'if the person’s position isn’t known', null, away(0)],
  ['doesn’t offer', 'if the map is near the person', person, away(1999)],
  ['offers', 'if the map is far from the person', person, away(2001)],
])('%s to search the area of the map %s', (reaction, _when, person, mapCentre) => {
  expect(offersAreaSearch({ person, mapCentre })).toBe(reaction === 'offers')
})

test('searches around the person if no map is shown, and anywhere if their position isn’t known', () => {
  expect(pointToSearchAround('area', { person, mapCentre: null })).toBe(person)
  expect(pointToSearchAround('person', { person: null, mapCentre: away(0) })).toBeNull()
})
