import { publicationTime } from '@fendles/app/parts/things/articleByline'
import { nameInList } from '@fendles/app/parts/things/list/nameInList'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { MOMENT } from '@fendles/app/parts/things/testThing'
import { type ListedThing, NOT_YET_SAVED } from '@fendles/client/reads/things/thingLists'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { expect, test } from 'vitest'
import { eventDateField, eventStatusField, withNextOccurrences } from './eventDates'
import { thingMarks } from './thingMarks'
import {
  articleLine,
  bookLine,
  bookReading,
  eventLine,
  filmLine,
  podcastLine,
} from './thingWording'

const TIME = '2026-03-01T10:00:00.000000Z'

function thing(kind: ThingKind, attributes: object = {}, overrides: Partial<ListedThing> = {}) {
  return {
    ...NOT_YET_SAVED,
    id: idFrom<ThingId>('thing'),
    name: 'Dune',
    kind,
    attributes: JSON.stringify(attributes),
    createdAt: TIME,
    updatedAt: TIME,
    fendles: [],
    ...overrides,
  } as ThingInList
}

const READING = { state: 'reading' }
const READ = { state: 'read', stateAt: '2026-02-05T10:00:00.000000Z' }

test.each([
  ['added', { progress: { page: 40 }, pageCount: 320 }, READING, 'P. 40 of 320', 0.125],
  ['pages', { progress: { page: 40, percent: 25 } }, READING, 'P. 40', 0.25],
  ['pages', { progress: { page: 400 }, pageCount: 320 }, READING, 'P. 400 of 320', 1],
  ['added', {}, READING, null, 0],
  ['added', { progress: { page: 40 }, pageCount: 320 }, {}, 'Saved 1 Mar', 0],
  ['added', {}, READ, 'Read 5 Feb', 0],
  ['added', {}, { state: 'read' }, 'Read', 0],
  ['pages', { pageCount: 1 }, READ, '1 page', 0],
  ['published', { publishedAt: '1965-08-01' }, READ, '1965', 0],
  ['pages', {}, { state: 'abandoned' }, 'Abandoned', 0],
  ['added', {}, { state: 'a state of a newer app' }, 'Saved 1 Mar', 0],
])(
  'describes a book as "$3" in a list sorted by $0',
  (sortedBy, attributes, given, line, fraction) => {
    const book = thing('book', attributes, given)
    expect(bookLine(book, { sortedBy, moment: MOMENT })).toBe(line)
    expect(bookReading(book).fraction).toBe(fraction)
  },
)

test.each([
  [{ publisher: 'Notes', readingMinutes: 12 }, null, 'Notes · 12 min'],
  // The page is gone, so the row has an “Unavailable” tag and doesn't name the site.
  [{ publisher: 'Notes', readingMinutes: 12 }, 'fetch_failed:http_410', '12 min'],
  [{ sourceUrl: 'https://www.example.org/a' }, null, 'example.org'],
  [
    { subtype: 'paper', authors: [' ', 'Claude Shannon'], publishedAt: '1948-07', pageCount: 55 },
    null,
    'Claude Shannon · 1948 · 55 p',
  ],
])('describes an article as "$2"', (attributes, sourceStatus, line) => {
  expect(articleLine(thing('article_paper', attributes, { sourceStatus }))).toBe(line)
})

test('describes a podcast and a film, without the details that are missing', () => {
  const podcast = { showName: 'Field Notes', episodeNumber: 12, durationMinutes: 45 }
  expect(podcastLine(thing('podcast', podcast))).toBe('Field Notes · Ep. 12 · 45m')
  expect(podcastLine(thing('podcast', { episodeNumber: 0 }))).toBeNull()
  const film = thing('movie_tv', { year: 2022, seasons: 2, position: { season: 1, episode: 4 } })
  const by = { sortedBy: 'added', moment: MOMENT }
  expect(filmLine(film, by)).toBe('2022 · 2 seasons')
  expect(filmLine({ ...film, state: 'watching' }, by)).toBe('S1 E4 · 2022')
})

test.each([
  ['a film', 'movie_tv', { subtype: 'film' }, null, ['Mark watched']],
  [
    'a half-watched film',
    'movie_tv',
    { subtype: 'film' },
    'watching',
    ['Mark watched', 'Not watching'],
  ],
  ['a series', 'movie_tv', { subtype: 'series' }, null, ['Mark watched', 'Watching']],
  ['a watched series', 'movie_tv', { subtype: 'series' }, 'watched', ['Watching', 'Not watched']],
  ['an article', 'article_paper', {}, null, ['Mark read']],
  ['a read article', 'article_paper', {}, 'read', ['Not read']],
  ['a product', 'product', {}, null, ['Mark owned', 'Considering']],
  ['a half-heard podcast', 'podcast', {}, 'listening', ['Mark listened', 'Not listening']],
] as const)(
  'the menu of %s offers the states it can change to',
  (_which, kind, attributes, state, labels) => {
    expect(thingMarks(thing(kind, attributes, { state })).map(({ label }) => label)).toEqual(labels)
  },
)

test.each([
  [
    'a website called “Home” under the name of its site',
    'website',
    { siteName: 'Zebras' },
    'Home',
    'Zebras',
  ],
  ['a website without a site name under its own name', 'website', {}, 'Moss', 'Moss'],
  ['a podcast without a name as “Untitled podcast”', 'podcast', {}, ' ', 'Untitled podcast'],
] as const)('lists %s', (_what, kind, attributes, name, listed) => {
  expect(nameInList(thing(kind, attributes, { name }), kind)).toBe(listed)
})

test.each([
  ['1969-02-11T23:30:00+01:00', '1969-02-11T12:00:00.000000Z'],
  ['1969-02', '1969-02-01T12:00:00.000000Z'],
  ['c. 1450', '1450-01-01T12:00:00.000000Z'],
  ['2020-13-45', '2020-01-01T12:00:00.000000Z'],
  ['forthcoming', null],
  [undefined, null],
])('sorts a book published "%s" as %s', (publishedAt, time) => {
  expect(publicationTime(publishedAt)).toBe(time)
})

test('lists upcoming events first, the next one at the top, and undated ones last', () => {
  const event = (name: string, startsAt: string | null, overrides = {}) =>
    thing('event', {}, { id: idFrom<ThingId>(name), name, startsAt, ...overrides })
  const events = [
    event('series', '2025-01-01T10:00:00.000000Z'),
    event('no date', null),
    event('long ago', '2024-01-01T10:00:00.000000Z'),
    event('yesterday', '2026-03-01T10:00:00.000000Z'),
    event('all of today', '2026-03-02T00:00:00.000000Z', { allDay: 1, timezone: 'UTC' }),
    event('next year', '2027-03-01T10:00:00.000000Z'),
  ]
  const next = { startsAt: '2026-03-09T10:00:00Z', endsAt: null, allDay: false, timezone: null }
  const listed = withNextOccurrences(events, new Map([['series', next]]), MOMENT)
  const sortKeyOf = (one: ThingInList) =>
    (eventDateField.kind === 'day' && eventDateField.valueOf(one)) || 'last'
  const sorted = listed.toSorted((a, b) => (sortKeyOf(a) < sortKeyOf(b) ? -1 : 1))
  const statusOf = (one: ThingInList) =>
    eventStatusField.kind === 'options' ? eventStatusField.valuesOf(one)[0] : null
  expect(sorted.map((one) => [one.name, statusOf(one)])).toEqual([
    ['all of today', 'upcoming'],
    ['series', 'upcoming'],
    ['next year', 'upcoming'],
    ['yesterday', 'over'],
    ['long ago', 'over'],
    ['no date', 'upcoming'],
  ])
})

test('shows the next occurrence of a repeating event, even if only that one lasts all day', () => {
  const times = { startsAt: '2025-01-06T18:00:00.000000Z', timezone: 'Europe/Berlin' }
  const series = thing('event', {}, { id: idFrom<ThingId>('series'), repeats: 1, ...times })
  const wholeDay = { startsAt: '2026-03-08T23:00:00Z', endsAt: null, allDay: true }
  const next = new Map([['series', { ...wholeDay, timezone: 'Europe/Berlin' }]])
  const lines = withNextOccurrences([series], next, MOMENT).map((event) =>
    eventLine(event, { sortedBy: eventDateField.id, moment: MOMENT }),
  )
  expect(lines).toEqual(['9 Mar · All day · repeats'])
})
