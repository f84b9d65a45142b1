import type { RelatedNote } from '@fendles/client/reads/notes/relatedNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { relatedReason } from './relatedReason'
import { tileText, withHyphenPoints } from './tileText'

const note: RelatedNote = {
  id: idFrom('a'),
  title: null,
  content: '',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-03-02T23:30:00Z',
  reason: null,
  pictureUrl: null,
  isLinked: false,
  merge: null,
}

const duplicate = { type: 'duplicate', label: '' } as const

test.each<[string, Partial<RelatedNote>, string | null]>([
  [
    'a linked note, even if it is a duplicate',
    { isLinked: true, reason: duplicate },
    'Linked by you',
  ],
  ['a note with the same words', { reason: duplicate }, 'Same note, saved 3 Mar'],
  [
    'a note of the same reel',
    { reason: duplicate, sourceUrl: 'https://www.instagram.com/reel/x' },
    'Same reel, saved 3 Mar',
  ],
  [
    'a note of the same video',
    { reason: duplicate, sourceUrl: 'https://youtu.be/x' },
    'Same video, saved 3 Mar',
  ],
  [
    'a note of the same page',
    { reason: duplicate, sourceUrl: 'https://notyoutube.example/x' },
    'Same page, saved 3 Mar',
  ],
  [
    'a note that mentions the same thing',
    { reason: { type: 'shared_thing', label: 'Dune' } },
    'Also mentions Dune',
  ],
  ['a note on a topic without a name', { reason: { type: 'same_topic', label: '' } }, null],
])('shows the right reason, or none, for %s', (_what, changes, words) => {
  const context = { now: new Date('2026-05-01T12:00:00Z'), zone: 'Europe/Stockholm' }
  const reason = relatedReason({ ...note, ...changes }, context)
  expect(reason && [reason.lead, reason.about].filter(Boolean).join(' ')).toBe(words)
})

test.each([
  [
    'its text, not its title',
    { title: 'Garden', content: 'Plant **two** pears' },
    'Plant two pears',
  ],
  ['all of its text if it has no title', { content: 'Pears\nand plums' }, 'Pears and plums'],
  [
    'only whole words of a long text',
    { content: 'Plum tree. '.repeat(9) },
    'Plum tree. '.repeat(5).concat('Plum'),
  ],
  ['the page’s name for a bare link', bareLink(), 'Night trains'],
])('the tile of a note shows %s', (_what, changes, words) => {
  expect(tileText({ ...note, ...changes })).toBe(words)
})

function bareLink(): Partial<RelatedNote> {
  const address = 'https://trains.example/night'
  return { content: address, sourceUrl: address, enrichment: '{"title":"Night trains"}' }
}

test.each([
  ['kitchens', 'kitchens'],
  ['gardening', 'garde-ning'],
  ['(Donaudampfschifffahrt)', '(Donauda-mpfschi-fffahrt)'],
  ['ann@post.example info.Bahnhof www.example.org/gardening', null],
])('hyphenates only long words, and no addresses: %s', (text, broken) => {
  expect(withHyphenPoints(text).replaceAll('\u00ad', '-')).toBe(broken ?? text)
})
