import { testThing } from '@fendles/app/parts/things/testThing'
import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import { idFrom } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'

const TIME = '2026-03-01T10:00:00.000000Z'

export const FILM_PAGE = 'https://www.films.example/solaris'

export function namedThing(overrides: Partial<NamedThing> = {}): NamedThing {
  return {
    id: 'named',
    noteId: idFrom('note'),
    thingId: null,
    saidAs: ' solaris ',
    kind: 'film_show',
    ordinal: 0,
    at: null,
    status: 'found',
    match: { url: FILM_PAGE, title: 'Solaris', creator: 'Tarkovsky', site: 'Films' },
    verdict: null,
    verdictUrl: null,
    rejectedUrls: [],
    decidedBy: null,
    deletedAt: null,
    createdAt: TIME,
    updatedAt: TIME,
    ...overrides,
  }
}

export function savedThing(
  kind: ThingKind,
  attributes: Record<string, unknown> = {},
  overrides: Partial<ThingOnNote> = {},
): ThingOnNote {
  return {
    ...testThing(kind, attributes),
    lat: null,
    lng: null,
    googlePlaceId: null,
    formattedAddress: null,
    placeClass: null,
    link: { ...NO_ANCHOR, createdBy: 'llm', createdAt: TIME },
    venue: null,
    ...overrides,
  }
}

const NO_ANCHOR = {
  anchorStart: null,
  anchorEnd: null,
  anchorHash: null,
  anchorText: null,
  foundIn: null,
  foundInAttachmentId: null,
}
