import { MOMENT, testThing } from '@fendles/app/parts/things/testThing'
import { expect, test } from 'vitest'
import { filmModel, matchSummary, nameWithYear } from './filmModel'
import { whereToWatch } from './whereToWatch'

const film = (attributes: object, given: Parameters<typeof testThing>[2] = {}) =>
  testThing('movie_tv', { ...attributes }, given)
const stateAt = '2026-02-27T12:00:00Z'
const series = { subtype: 'series', position: { season: 2, episode: 5 } }

test.each([
  [
    'a film',
    { director: 'Ann', year: 1972, runtimeMinutes: 95, genres: ['A', 'B', 'C'] },
    'Ann · 1972 · 1h 35m · A, B',
  ],
  ['a series with one season', { subtype: 'series', seasons: 1, runtimeMinutes: 95 }, '1 season'],
  ['a series with three seasons', { subtype: 'series', seasons: 3 }, '3 seasons'],
  [
    'a film, leaving out invalid details',
    { subtype: 'film', runtimeMinutes: 0, year: '1972' },
    null,
  ],
  ['a series, leaving out an invalid number of seasons', { subtype: 'series', seasons: -1 }, null],
])('describes %s', (_what, attributes, metaLine) => {
  expect(filmModel(film(attributes), MOMENT).metaLine).toBe(metaLine)
})

test.each([
  ['Watching · S2 E5', film(series, { state: 'watching', stateAt })],
  ['Watching · since 27 Feb', film({}, { state: 'watching', stateAt })],
  ['Watched · 27 Feb', film(series, { state: 'watched', stateAt })],
  ['Not watched yet', film(series)],
])('shows the state “%s”', (text, thing) => {
  const { title, qualifier } = filmModel(thing, MOMENT).state
  expect(title + (qualifier ?? '')).toBe(text)
})

const readAt = { attributeMeta: { tmdbId: { source: 'tmdb', fetchedAt: stateAt } } }

test.each([
  [film({ tmdbId: ' ' }), 'Look it up on TMDB', 'Not matched on TMDB'],
  [film({ tmdbId: 'abc' }), 'TMDB — look it up again', 'Matched on TMDB'],
  [
    film({ tmdbId: '12', year: 1972, subtype: 'film' }, readAt),
    'TMDB, read 27 Feb — look it up again',
    '1972 · Film',
  ],
])('describes the match with TMDB as “$1”', (thing, spokenLabel, summary) => {
  expect(filmModel(thing, MOMENT).match.spokenLabel).toBe(spokenLabel)
  if (thing.attributes.kind === 'movie_tv') expect(matchSummary(thing.attributes)).toBe(summary)
})

test.each([
  ['Solaris', 'Solaris (1972)'],
  ['Solaris (1972)', 'Solaris (1972)'],
])('a film called “%s” is shared as “%s”', (name, shared) => {
  expect(nameWithYear(film({ year: 1972 }, { name }))).toBe(shared)
})

const at = (region: string | null, zone = 'UTC') => ({ moment: { ...MOMENT, zone }, region })
const providers = { region: 'gb', checkedAt: '2026-03-01' }

test('lists streaming before buying, and each service only once per group', () => {
  const where = whereToWatch(
    {
      ...providers,
      link: 'javascript:alert(1)',
      // Services without an id are compared by name.
      buy: [{ name: 'Reel' }, { name: ' reel ' }, { name: ' ' }],
      stream: [
        { id: 1, name: 'Reel', logoUrl: ' ' },
        { id: 1, name: 'Reel Plus' },
        { id: 2, name: 'Reel' },
      ],
      rent: [],
    },
    at('GB'),
  )
  expect(where).toMatchObject({ link: null, source: 'From TMDB' })
  expect(where?.groups).toEqual([
    {
      label: 'Stream',
      services: [
        { key: 'id:1', name: 'Reel', logoUrl: null },
        { key: 'id:2', name: 'Reel', logoUrl: null },
      ],
    },
    { label: 'Buy', services: [{ key: 'name:reel', name: 'Reel', logoUrl: null }] },
  ])
})

test('says when and for which country the streaming services were checked', () => {
  const listed = { ...providers, free: [{ name: 'Reel' }] }
  expect(whereToWatch(listed, at(null))?.source).toBe('From TMDB · GB')
  // `checkedAt` means 1 March in the person’s time zone. In Honolulu, it is now 2 March, 2am.
  const checked = { days: 1, day: '1 Mar' }
  expect(whereToWatch(listed, at('GB', 'Pacific/Honolulu'))?.checked).toEqual(checked)
  expect(whereToWatch({ ...listed, checkedAt: 'soon' }, at('GB'))?.checked).toBeNull()
  expect(whereToWatch({ ...providers, free: [{ name: ' ' }] }, at('GB'))).toBeNull()
  expect(whereToWatch(undefined, at('GB'))).toBeNull()
})
