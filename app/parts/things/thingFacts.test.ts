import { NO_EVENT_COLUMNS } from '@fendles/core/events/eventTimes'
import { expect, test } from 'vitest'
import { articleByline } from './articleByline'
import { eventWhen, pageEventWhen } from './eventWhen'
import { asOfLine, freshnessNote, phaseAfter } from './freshness'
import { priceMark } from './productPrice'
import { MOMENT, testThing } from './testThing'
import { thingFacts } from './thingFacts'

const price = { amount: 12.5, currency: 'GBP' }
const readAt = (time: string, source = 'source_page') => ({ source, fetchedAt: time })
const visit = {
  price: readAt('2026-02-27T12:00:00Z'),
  availability: readAt('2026-02-27T12:00:30Z'),
}

test.each([
  [testThing('book', { authors: [' ', 'Frank Herbert', 'Ann'] }), 'Frank Herbert'],
  [testThing('movie_tv', { position: { season: 1, episode: 4 }, year: 2021 }), 'S1 E4 · 2021'],
  [testThing('recipe', { totalMinutes: 90, servings: 2.5 }), '1h 30m · 2.5 servings'],
  [
    testThing(
      'product',
      { brand: 'Braun', price, merchant: 'Shop', availability: 'in_stock' },
      { attributeMeta: visit },
    ),
    'Braun · £12.50 · In stock · at Shop · checked 3 days ago',
  ],
  // The person typed this price, so the availability on the page doesn’t belong to it.
  [
    testThing(
      'product',
      { price, availability: 'in_stock' },
      { attributeMeta: { ...visit, price: readAt('2026-02-27T12:00:00Z', 'user') } },
    ),
    '£12.50',
  ],
  [
    testThing('podcast', { showName: 'Fresh Air', episodeNumber: 0, durationMinutes: 59.6 }),
    'Fresh Air · Episode 0 · 1h',
  ],
  [testThing('podcast', { showName: 'Fresh Air', publishedAt: '2026' }), 'Fresh Air'],
  [testThing('podcast', { publishedAt: '2026-02-27' }), '27 Feb'],
  [testThing('website', { siteName: 'Dune', description: 'Sand' }, { name: 'Dune' }), 'Sand'],
  [testThing('website', { url: 'https://www.dune.example/a' }), 'dune.example'],
  [testThing('person'), null],
])('describes a thing as "$1"', (thing, facts) => {
  expect(thingFacts(thing, MOMENT)).toBe(facts)
})

test('finds when a price was last read, and ignores invalid times', () => {
  const older = readAt('2026-02-01T00:00:00Z')
  const newer = readAt('2026-02-02T00:00:00Z')
  expect(priceMark({ price: older, 'price.amount': newer })).toBe(newer)
  expect(priceMark({ price: newer, 'price.amount': { ...newer } })).toBe(newer)
  expect(priceMark({ price: readAt('soon'), 'price.amount': older })).toBe(older)
  expect(priceMark({})).toBeNull()
})

test.each([
  [{ publisher: 'Times', authors: ['Ann'], publishedAt: '2024-05-01' }, 'Times · Ann · 1 May 2024'],
  [{ publishedAt: 'Spring 2024', readingMinutes: 7 }, '2024 · 7 min read'],
  [
    { subtype: 'paper', authors: ['Ann'], venue: 'Nature', publisher: 'X', pageCount: 9 },
    'Ann · Nature · 9 p',
  ],
  [{ subtype: 'paper', publisher: 'X', publishedAt: '2024-05-01' }, 'X · 2024'],
  [{}, null],
] as const)('writes the byline of an article as "$1"', (attributes, byline) => {
  const { attributes: article } = testThing('article_paper', attributes)
  if (article.kind !== 'article_paper') return
  expect(articleByline(article, 'UTC')).toBe(byline)
})

const when = (startsAt: string, endsAt: string | null, overrides = {}) => ({
  ...NO_EVENT_COLUMNS,
  startsAt,
  endsAt,
  ...overrides,
})
const paris = { timezone: 'Europe/Paris' }

test.each([
  [when('2026-03-05T19:00:00Z', '2026-03-05T21:00:00Z'), '5 Mar, 7–9pm'],
  [when('2026-03-05T19:00:00Z', null), '5 Mar, 7pm'],
  [when('2026-03-05T19:00:00Z', '2026-03-07T09:00:00Z'), '5 Mar, 7pm until 7 Mar, 9am'],
  [when('2026-03-05T18:00:00Z', null, paris), '5 Mar, 7pm · Paris'],
  [when('2027-03-05T00:00:00Z', null, { allDay: true }), '5 Mar 2027 · All day'],
  [
    when('2026-03-04T23:00:00Z', '2026-03-07T23:00:00Z', { allDay: true, ...paris }),
    '5 Mar until 7 Mar · All day',
  ],
  [NO_EVENT_COLUMNS, null],
])('writes the time of an event as "$1"', (event, words) => {
  expect(eventWhen(event, MOMENT)).toBe(words)
})

test('leaves out the year if an event is this year in the person’s time zone', () => {
  const newYear = { now: new Date('2026-12-31T23:30:00Z'), zone: 'Europe/Berlin' }
  expect(eventWhen(when('2027-01-01T18:00:00Z', null), newYear)).toBe('1 Jan, 7pm')
})

test.each([
  [' 2026-03-05 ', '5 Mar'],
  ['2026-03-05T19:30', '5 Mar, 7:30pm'],
  ['2026-03-05T19:30:00+02:00', '5 Mar, 7:30pm GMT+2'],
  ['2026-03-05T19:30-0430', '5 Mar, 7:30pm GMT-4:30'],
  ['2026-03-05T19:30z', '5 Mar, 7:30pm'],
  ['next Friday', null],
  ['2026-02-31T19:30', null],
])('writes the date %s from a page as "%s"', (stated, words) => {
  expect(pageEventWhen(stated, MOMENT)).toBe(words)
})

test('says how old looked-up information is', () => {
  const facts = { phase: 'idle', clause: 'prices change', lastGoodDay: '5 Mar' } as const
  expect(freshnessNote({ ...facts, days: 14 })).toBe('Checked 14 days ago — prices change')
  const stale = 'Last checked 14 days ago — this may have changed'
  expect(freshnessNote({ ...facts, days: 14.5 })).toBe(stale)
  expect(freshnessNote({ ...facts, days: 14.5, phase: 'checking' })).toBe(stale)
  const failed = 'Couldn’t check just now — showing what we had on 5 Mar'
  expect(freshnessNote({ ...facts, days: 3, phase: 'failed' })).toBe(failed)
  expect(asOfLine({ kind: 'checked', days: 21 })).toBe('CHECKED 3 WEEKS AGO')
  expect(asOfLine({ kind: 'source-gone', day: '5 Mar' })).toBe('SOURCE GONE · 5 MAR')
})

test.each([
  ['a film whose services haven’t changed', { status: 'written', listsChanged: false }, 'done'],
  ['a film that no service has', { status: 'none_listed', region: 'GB' }, 'done'],
  ['a film whose lookup was refused', { status: 'refused' }, 'failed'],
  ['a film that isn’t in the catalogue', { status: 'no_record' }, 'failed'],
] as const)('looking up where to watch %s ends as "$2"', (_film, providers, phase) => {
  expect(phaseAfter({ status: 'providers_checked', providers }, 'idle')).toBe(phase)
})

test('keeps the last result if the server checked a moment ago', () => {
  expect(phaseAfter({ status: 'just_checked' }, 'failed')).toBe('failed')
})
