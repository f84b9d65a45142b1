import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { describe, expect, test } from 'vitest'
import { noteThings } from './noteThings'
import { otherCardLabel } from './otherCardLabel'
import { rangeInNote } from './rangeInNote'
import { namedThing, savedThing } from './testThings'

test('lists each thing once, even if it is both mentioned and saved, and leaves out tasks', () => {
  const thingId = idFrom<ThingId>('thing')
  const things = noteThings(
    [
      namedThing({ id: 'book', kind: 'website', thingId }),
      namedThing({ id: 'the same book', kind: 'website', thingId }),
      namedThing({ id: 'removed', verdict: 'removed', thingId: idFrom('linked again') }),
      namedThing({ id: 'paper', kind: 'paper' }),
      namedThing({ id: 'task', thingId: idFrom('task') }),
      namedThing({ id: 'video', kind: 'video', thingId: idFrom('page') }),
    ],
    [
      savedThing('book'),
      savedThing('person', {}, { thingId: idFrom('linked again') }),
      savedThing('task', {}, { thingId: idFrom('task') }),
      savedThing('website', {}, { thingId: idFrom('page') }),
    ],
  )
  // The more specific kind wins: "book" was saved, "video" was detected in the note.
  expect(things.map(({ key, cardKind, saved }) => [key, cardKind, saved?.thingId])).toEqual([
    ['book', 'book', thingId],
    ['paper', 'article', undefined],
    ['video', 'video', 'page'],
    ['linked again', 'mentioned', 'linked again'],
  ])
})

test('lists a link in the text only once if its page is saved on the note', () => {
  const url = 'https://plank.example/'
  const link = namedThing({ kind: 'website', match: { url: 'https://plank.example' } })
  const things = noteThings([link], [savedThing('website', { url })])
  expect(things).toMatchObject([{ key: 'named', saved: { attributes: { url } } }])
})

test.each([
  ['an article that the note was made from is only shown on the source card', 'article_paper', 0],
  ['a website that the note was made from is only shown on the source card', 'website', 0],
  ['a book that the note was made from also has its own row', 'book', 1],
] as const)('%s', (_, kind, rows) => {
  const { link } = savedThing(kind)
  const onPage = savedThing(kind, {}, { link: { ...link, foundIn: 'source' } })
  expect(noteThings([], [onPage])).toHaveLength(rows)
  expect(noteThings([], [savedThing(kind)])).toHaveLength(1)
})

test.each([
  ['an unsaved recipe is shown while it is being read', 'looking', 1],
  ['an unsaved recipe is shown if it couldn’t be read', 'none', 1],
  ['an unsaved recipe isn’t shown if searching for its name found a page', 'found', 0],
  ['an unsaved recipe isn’t shown if searching for its name found a possible page', 'possible', 0],
  ['an unsaved recipe isn’t shown without a status', null, 0],
] as const)('%s', (_, status, rows) => {
  const recipe = namedThing({ kind: 'recipe', status, thingId: idFrom('thing') })
  expect(noteThings([recipe], [])).toHaveLength(rows)
  expect(noteThings([recipe], [savedThing('recipe')])).toHaveLength(1)
})

test('counts each kind in the label of the “other” card', () => {
  const kind = 'other'
  const named = ['tel:1', 'mailto:a@b.example', 'https://a.example', 'https://b.example'].map(
    (url) => namedThing({ kind, match: { url } }),
  )
  const wifi = namedThing({ kind, match: { site: ' WI-FI ' } })
  const things = noteThings([...named, wifi, namedThing()], [])
  expect(otherCardLabel(things)).toBe('2 links, 1 number, 1 email address, 1 Wi-Fi network')
})

describe('finding the words in a note that name a thing', () => {
  const text = 'We saw İzmir, Solaris (1972) and Dune.'
  const rangeOf = (words: string) => ({
    start: text.indexOf(words),
    end: text.indexOf(words) + words.length,
  })
  const solaris = { charStart: 14, charEnd: 21 }
  const link = (words: string) => {
    const { link } = savedThing('book')
    const { start, end } = rangeOf(words)
    return savedThing('book', {}, { link: { ...link, ...anchorize(text, start, end) } })
  }

  test.each([
    [
      'finds the words where they were detected',
      namedThing({ at: solaris }),
      null,
      rangeOf('Solaris'),
    ],
    [
      'finds the words again after they have moved',
      namedThing({ at: { charStart: 0, charEnd: 7 } }),
      null,
      rangeOf('Solaris'),
    ],
    [
      'finds words with punctuation',
      namedThing({ saidAs: 'solaris (1972)', at: solaris }),
      null,
      rangeOf('Solaris (1972)'),
    ],
    [
      'finds nothing if the words were deleted',
      namedThing({ saidAs: 'Stalker', at: solaris }),
      null,
      null,
    ],
    ['finds nothing if the thing wasn’t detected in the text', namedThing(), null, null],
    [
      'prefers the words that the saved thing is linked to',
      namedThing({ at: solaris }),
      link('Dune'),
      rangeOf('Dune'),
    ],
  ])('%s', (_, named, saved, found) => {
    expect(rangeInNote(text, { key: '', cardKind: 'book', named, saved })).toEqual(found)
  })
})
