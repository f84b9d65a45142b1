import { expect, test } from 'vitest'
import type { CardThing } from './cardFacts'
import { harnessSet, type TimedBlocks } from './harnessSet'
import { noteBlockContent, subFendlePreview } from './noteBlockContent'
import { testSample, testThing } from './testSample'

const picture = (name: string) =>
  testThing({ kind: 'book', name, pictureUrl: `https://a.example/${name}` })
const place = (lat: number | null, lng: number | null) => testThing({ kind: 'place', lat, lng })
const pagePicture = 'https://a.example/page'

test.each<[string, string | null, CardThing[], string[]]>([
  [
    'shows nothing for a note without pictures or places',
    null,
    // This thing has a position, but isn't a place.
    [testThing({ lat: 1, lng: 1 })],
    [],
  ],
  [
    'shows the linked page’s picture before the map',
    pagePicture,
    [place(59, 10)],
    ['picture', 'map'],
  ],
  [
    'shows the same picture only once',
    pagePicture,
    [{ ...picture('b'), pictureUrl: pagePicture }],
    ['picture'],
  ],
  [
    'shows at most four tiles, pictures first',
    pagePicture,
    [place(1, 1), ...['b', 'c', 'd', 'e'].map(picture)],
    Array(4).fill('picture'),
  ],
])('%s', (_behaviour, imageUrl, things, kinds) => {
  expect(noteBlockContent({ imageUrl, things }).map(({ kind }) => kind)).toEqual(kinds)
})

test.each([
  ['hides', 0, 0],
  ['shows', 90, 180],
  ['hides', 59, 180.5],
  ['hides', 59, null],
])('%s a place at %s, %s', (verb, lat, lng) => {
  expect(noteBlockContent({ imageUrl: null, things: [place(lat, lng)] })).toHaveLength(
    verb === 'shows' ? 1 : 0,
  )
})

test('previews a fendle as a map of several places, or else as several pictures', () => {
  const pictures = ['b', 'c', 'd', 'e'].map(picture)
  expect(subFendlePreview([...pictures, place(1, 1), place(2, 2)])).toMatchObject({ kind: 'map' })
  const shown = subFendlePreview([...pictures, place(1, 1)])
  expect(shown.kind === 'pictures' && shown.pictures).toHaveLength(3)
  expect(subFendlePreview([picture('b'), picture('b'), place(1, 1)])).toEqual({ kind: 'plain' })
})

const words = testSample({ title: 'words' })
const cover = testSample({ title: 'cover', things: [picture('b')] })
const inn = testSample({
  title: 'inn',
  imageUrl: pagePicture,
  things: [picture('b'), place(59, 10)],
})

test.each<[TimedBlocks, string[]]>([
  ['pictures', ['cover', 'inn', 'cover']],
  ['pins', ['inn', 'inn', 'inn']],
])('repeats the notes that have %s until there are enough', (blocks, titles) => {
  const set = harnessSet([words, cover, inn], { blocks, length: 3 })
  expect(set.map(({ title }) => title)).toEqual(titles)
  expect(harnessSet([words], { blocks, length: 3 })).toEqual([])
})

test('removes pictures when measuring the speed of live maps', () => {
  const [timed = words] = harnessSet([inn], { blocks: 'live-maps', length: 1 })
  expect(noteBlockContent(timed)).toMatchObject([{ kind: 'map' }])
})
