import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { buildNoteContextThing, type NoteContextRow } from './noteContext'
import { type RecipeRow, recipeLibraryRows } from './recipeEntries'

const TIMES = { createdAt: '2026-01-01', updatedAt: '2026-01-02' }

const recipe: RecipeRow = {
  noteId: idFrom('note'),
  thingId: null,
  namedThingId: null,
  ...TIMES,
  name: 'Soup',
  state: 'made',
  stateAt: null,
  attributes: '{"servings":4}',
  thingStatus: 'looking',
  thingVerdict: null,
  saidAs: null,
  thingMatch: '{"title":"Tomato soup"}',
  thingUpdatedAt: null,
  media: '{}',
  enrichment: '{"imageUrl":"https://example.org/a.jpg"}',
  savingNoteIds: '["other","note",5,"other"]',
  noteOpenUrl: ' ',
  noteSourceUrl: 'https://example.org',
  noteUrl: null,
  noteTitle: 'Dinner',
  noteContent: null,
}
const roots = new Map([
  ['note', [idFrom('home')]],
  ['other', [idFrom('home'), idFrom('travel')]],
])

test('a saved recipe joins the notes that it was saved from', () => {
  expect(recipeLibraryRows([{ ...recipe, thingId: idFrom('soup') }], roots)).toEqual([
    {
      key: 'soup',
      noteId: 'note',
      noteIds: ['note', 'other'],
      thingId: 'soup',
      namedThingId: null,
      ...TIMES,
      name: 'Soup',
      state: 'made',
      stateAt: null,
      attributes: { kind: 'recipe', servings: 4 },
      thing: null,
      sourceUrl: 'https://example.org',
      noteMedia: null,
      notePreview: 'https://example.org/a.jpg',
      noteTitle: 'Dinner',
      summary: null,
      fendleRootIds: ['home', 'travel'],
    },
  ])
})

test('a found recipe has no state yet and belongs to its note alone', () => {
  expect(
    recipeLibraryRows([{ ...recipe, namedThingId: 'found', thingMatch: '[1]' }], roots),
  ).toMatchObject([
    {
      key: 'found',
      noteIds: ['note'],
      state: null,
      attributes: null,
      thing: { status: 'looking', saidAs: '', matchTitle: null, updatedAt: '2026-01-02' },
      fendleRootIds: ['home'],
    },
  ])
})

const linked: NoteContextRow = {
  thingId: idFrom('thing'),
  name: 'Thing',
  kind: 'event',
  nameStatus: 'auto',
  createdBy: 'llm',
  state: null,
  stateAt: null,
  attributes: '{"placeClass":"cafe"}',
  attributeMeta: '{}',
  startsAt: '2026-03-01',
  endsAt: null,
  allDay: 0,
  timezone: null,
  venueEntityId: idFrom('hall'),
  ...TIMES,
  lat: 1,
  lng: 2,
  googlePlaceId: null,
  formattedAddress: null,
  anchorStart: 3,
  anchorEnd: 8,
  anchorHash: null,
  anchorText: 'thing',
  foundIn: null,
  foundInAttachmentId: null,
  linkCreatedBy: 'user',
  linkCreatedAt: '2026-02-01',
  venueId: idFrom('hall'),
  venueName: null,
  venueLat: 5,
  venueLng: 6,
  venueAddress: null,
}

test.each([
  ['event', { placeClass: null, event: { startsAt: '2026-03-01' }, venue: { name: '', lat: 5 } }],
  ['place', { placeClass: 'cafe', event: { startsAt: null }, venue: null }],
  ['kind of a newer build', { kind: 'other', venue: null }],
])('a linked %s', (kind, expected) => {
  const thing = buildNoteContextThing({ ...linked, kind })
  expect(thing).toMatchObject({
    ...expected,
    link: { anchorStart: 3, createdBy: 'user', createdAt: '2026-02-01' },
  })
})
