import { MOMENT, testPage, testThing } from '@fendles/app/parts/things/testThing'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { mentionWording } from './mentionWording'
import { placeModel } from './placeModel'
import { placeRemovalWording } from './placeRemoval'
import { whereaboutsAt } from './whereaboutsAt'

const nowhere = { lat: null, lng: null, googlePlaceId: null, formattedAddress: null }

test.each<[string, Record<string, unknown>, object, object]>([
  ['a place with a phone number', { phone: ' +46 (31) 123-45 ' }, {}, { call: 'tel:+463112345' }],
  [
    'a place whose phone number has a zero that is only dialled within the country',
    { phone: '+46 (0)31-123 45' },
    {},
    { call: 'tel:+463112345' },
  ],
  [
    'a place whose phone number is a code that changes the phone’s settings',
    { phone: '*21*123456#' },
    {},
    { call: null },
  ],
  ['a place with text instead of a phone number', { phone: 'ask 123 Anna' }, {}, { call: null }],
  ['a place with a script as its link', { url: 'javascript:alert(1)' }, {}, { link: null }],
  ['a country', { placeClass: 'country' }, { lat: 1, lng: 2 }, { point: null, isUnlocated: false }],
  [
    'a place at an impossible latitude',
    {},
    { lat: 95, lng: 2 },
    { point: null, isUnlocated: true },
  ],
  [
    'a café',
    { subtype: 'cafe' },
    { lat: 1, lng: 2, formattedAddress: 'Dune, Kai 1' },
    { eyebrow: 'Café', name: 'Dune', address: 'Kai 1', point: { lat: 1, lng: 2 } },
  ],
])('shows the page of %s', (_name, attributes, where, expected) => {
  const page = testPage(testThing('place', attributes), { where: { ...nowhere, ...where } })
  expect(placeModel(page, MOMENT)).toMatchObject(expected)
})

test.each([
  [0, 0, 'The place is removed from your map.'],
  [1, 0, 'The place is removed from your map. Your 1 note about it stays.'],
  [
    3,
    1,
    'The place is removed from your map. 1 event loses its place. Your 3 notes about it stay.',
  ],
])(
  'removing a place says what happens to its %d notes and %d events',
  (notes, events, consequence) => {
    expect(placeRemovalWording('Dune', { notes, events })).toMatchObject({ consequence })
  },
)

const foundPlace = { name: 'x', lat: 1, lng: 2, formattedAddress: 'Lisbon', existingEntityId: null }

test.each([
  ['a café', 'service:1', 'Kai 1', { googlePlaceId: 'service:1', formattedAddress: 'Lisbon' }],
  [
    'a town, which only gives the position',
    'town:1',
    'Kai 1',
    { googlePlaceId: 'own', formattedAddress: 'Kai 1' },
  ],
  [
    'a town, which also gives the address if there was none',
    'town:1',
    '',
    { googlePlaceId: 'own', formattedAddress: 'Lisbon' },
  ],
  [
    'another saved place, which also gives the address',
    'saved:1',
    'Kai 1',
    { googlePlaceId: 'own', formattedAddress: 'Lisbon' },
  ],
])(
  'corrects the location of a place with the search result for %s',
  (_name, googlePlaceId, formattedAddress, where) => {
    const before = { lat: 5, lng: 6, googlePlaceId: 'own', formattedAddress }
    expect(whereaboutsAt({ ...foundPlace, googlePlaceId }, before)).toEqual({
      lat: 1,
      lng: 2,
      ...where,
    })
  },
)

test('a town that is corrected to another town takes its address too', () => {
  const before = { lat: 5, lng: 6, googlePlaceId: 'town:1', formattedAddress: 'Lisbon, Maine' }
  const { name, existingEntityId, ...where } = { ...foundPlace, googlePlaceId: 'town:2' }
  expect(whereaboutsAt({ name, existingEntityId, ...where }, before)).toEqual(where)
})

const note = { title: 'Trip', sourceUrl: null, enrichment: null, recordedMs: null }
const anchorOf = (content: string, words: string) => {
  const anchorStart = content.indexOf(words)
  const anchorEnd = anchorStart + words.length
  return { content, anchorStart, anchorEnd, anchorHash: null, anchorText: words }
}

test.each([
  [
    'the sentence that mentions the place',
    anchorOf('We ate. **Dune** was *full*. Home.', 'Dune'),
    'Dune was full.',
  ],
  [
    'its title, if it mentions the place only in a link',
    anchorOf('https://dune.example/', 'dune'),
    'Trip',
  ],
  [
    'its title, if the text about the place is gone',
    { ...anchorOf('Dune', 'Dune'), content: 'Sand' },
    'Trip',
  ],
])('a note on a place’s page shows %s', (_name, mention, words) => {
  expect(mentionWording({ ...note, ...mention, noteId: idFrom('a') })).toBe(words)
})
