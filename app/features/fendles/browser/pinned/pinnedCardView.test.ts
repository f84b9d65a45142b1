import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { PinEntry } from '@fendles/client/reads/fendles/pins'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { pigments } from '@fendles/design/pigments'
import { expect, test } from 'vitest'
import { pinnedCardView } from './pinnedCardView'

const trips: Fendle = {
  id: idFrom('trips'),
  name: 'Trips',
  parentId: null,
  description: null,
  color: pigments.fern.fill,
  icon: null,
  sortOrder: 0,
  pinnedAt: null,
}
const tree = buildFendleTree([
  trips,
  { ...trips, id: idFrom('japan'), parentId: idFrom('trips'), color: null },
])
const pinnedAt = '2026-03-01T09:00:00Z'
const note = {
  kind: 'note',
  noteId: idFrom<NoteId>('a'),
  title: 'Hotels',
  content: '',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  pinnedAt,
} as const

test.each<[string, PinEntry, string, string | undefined]>([
  [
    'a fendle inside another fendle',
    {
      kind: 'fendle',
      fendleId: idFrom('japan'),
      name: 'Japan',
      rootFendleId: idFrom('trips'),
      pinnedAt,
    },
    'Pinned fendle, Japan',
    'fern',
  ],
  [
    'a note',
    { ...note, fendleName: 'Japan', rootFendleId: idFrom('trips') },
    'Pinned note, Hotels, in Japan',
    'fern',
  ],
  [
    'a note on no fendle',
    { ...note, fendleName: null, rootFendleId: null },
    'Pinned note, Hotels',
    undefined,
  ],
])('describes the pinned card of %s', (_pin, pin, label, station) => {
  const card = pinnedCardView(pin, tree)
  expect([card.label, card.pigment?.station]).toEqual([label, station])
})
