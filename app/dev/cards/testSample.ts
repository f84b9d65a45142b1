import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import type { CardThing } from './cardFacts'
import type { NoteCardSample } from './noteCardSample'

export const testNote: RecentNote = {
  id: idFrom('trip'),
  title: 'Trip to Oslo',
  content: 'Take the night train.\nBook a cabin.',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-03-02T12:00:00Z',
  editedAt: '2026-03-02T12:00:00Z',
  isGuess: 0,
  fendleName: 'Travel',
  fendleColor: null,
  kinds: null,
  openTasks: 0,
  covers: null,
}

export function testSample(sample: Partial<NoteCardSample> = {}): NoteCardSample {
  return {
    note: testNote,
    pigment: null,
    title: 'Trip to Oslo',
    excerpt: null,
    meta: '2 Mar · Travel',
    guessMark: null,
    work: null,
    openTasks: 0,
    subject: { kind: null, name: null, host: null },
    imageUrl: null,
    things: [],
    ...sample,
  }
}

export function testThing(thing: Partial<CardThing>): CardThing {
  return { kind: 'other', name: 'Fjord', pictureUrl: null, lat: null, lng: null, ...thing }
}
