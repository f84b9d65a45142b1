import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { buildThingOnNote, type ThingOnNoteRow } from './thingsOnNote'

const TIMES = { createdAt: '2026-01-01', updatedAt: '2026-01-02' }

const linked: ThingOnNoteRow = {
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
  ['thing of a kind from a newer version', { kind: 'other', venue: null }],
])('reads a linked %s with its details', (kind, expected) => {
  const thing = buildThingOnNote({ ...linked, kind })
  expect(thing).toMatchObject({
    ...expected,
    link: { anchorStart: 3, createdBy: 'user', createdAt: '2026-02-01' },
  })
})
