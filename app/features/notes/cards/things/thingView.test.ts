import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { ThingOnNote } from '@fendles/client/reads/things/thingsOnNote'
import { NO_EVENT_COLUMNS } from '@fendles/core/events/eventTimes'
import { expect, test } from 'vitest'
import { FILM_PAGE, namedThing, savedThing } from './testThings'
import { thingActions } from './thingActions'
import { type ThingContext, type ThingView, thingView } from './thingView'

const context: ThingContext = {
  noteContent: '',
  videoUrl: 'https://v.example/1',
  isAiOff: false,
  now: new Date('2026-03-02T08:00:00Z'),
  zone: 'UTC',
}

const viewOf = (
  named: NamedThing,
  saved: ThingOnNote | null,
  overrides: Partial<ThingContext> = {},
) => thingView({ key: 'a', cardKind: 'other', named, saved }, { ...context, ...overrides })

const url = FILM_PAGE
const facts = (text: string | null) => ({ lead: null, text })

type Row = [
  name: string,
  given: Partial<NamedThing>,
  saved: ThingOnNote | null,
  view: Partial<ThingView>,
]

test.each<Row>([
  ['found', {}, null, { state: 'found', title: 'Solaris', line: facts('Tarkovsky · Films'), url }],
  [
    'only a possible match',
    { status: 'possible' },
    null,
    {
      state: 'possible',
      line: { lead: 'Possible match', text: 'films.example' },
      spokenLabel: 'Possible match: Solaris, films.example',
      addedText: `[Solaris](${url})`,
      isSure: false,
    },
  ],
  [
    'being looked up again after its link was rejected',
    { rejectedUrls: [url] },
    null,
    { state: 'looking', title: 'solaris', url: null },
  ],
  [
    'named in bold',
    { saidAs: '**Solaris**', rejectedUrls: [url] },
    null,
    { title: 'Solaris', addedText: 'Solaris' },
  ],
  [
    'left without a link because the only one was rejected',
    { rejectedUrls: [url], status: 'none' },
    null,
    {
      state: 'none',
      line: facts('No link found'),
      picture: { kind: 'glyph', glyph: 'broken' },
    },
  ],
  [
    'confirmed',
    { status: 'possible', verdict: 'confirmed', verdictUrl: url },
    null,
    {
      state: 'found',
      isSure: true,
    },
  ],
  [
    'not looked up',
    { status: 'none', match: { noneReason: 'unfinished' } },
    null,
    {
      line: facts('Not looked up yet'),
      spokenLabel: 'solaris, Not looked up yet',
    },
  ],
  [
    'saved',
    { status: 'possible' },
    savedThing('book', { authors: ['F. Herbert'] }),
    {
      state: 'found',
      title: 'Dune',
      line: facts('F. Herbert'),
    },
  ],
  [
    'a phone number',
    { match: { url: 'tel:+49%2030', creator: 'Ann' } },
    null,
    {
      title: 'solaris',
      line: facts('Phone · Ann'),
      spokenLabel: 'Phone number solaris',
      special: { kind: 'phone', value: '+49 30' },
    },
  ],
  [
    'an email address',
    { saidAs: '', match: { url: 'mailto:a%@b.example?subject=x' } },
    null,
    {
      title: 'a%@b.example',
    },
  ],
  [
    'a Wi-Fi network in a photo',
    { kind: 'other', at: { photo: 2 }, match: { site: 'Wi-Fi', code: 'x' } },
    null,
    {
      title: 'solaris',
      line: facts('Wi-Fi · In photo 2'),
      special: { kind: 'wifi', network: 'solaris', password: 'x' },
    },
  ],
  [
    'a free app',
    { kind: 'app', match: { url, facts: { price: { amount: 0, currency: 'EUR' } } } },
    null,
    {
      line: facts('Free · films.example'),
    },
  ],
  [
    'an event',
    { kind: 'event', match: { url, facts: { startsAt: '2026-03-05T19:30', venue: 'Arena' } } },
    null,
    {
      line: facts('5 Mar, 7:30pm · Arena · films.example'),
    },
  ],
  [
    'mentioned in a video',
    { at: { startSec: 75 } },
    null,
    {
      mention: {
        link: 'https://v.example/1#t=75',
        label: 'Mentioned at 1:15',
        spokenLabel: 'Mentioned at 1 minute 15 seconds',
      },
    },
  ],
])('describes a thing that is %s', (_, given, saved, view) => {
  expect(viewOf(namedThing(given), saved)).toMatchObject(view)
})

test('only shows pictures from our own server', () => {
  const film = (status: 'stored' | 'external') =>
    namedThing({
      kind: 'video',
      match: {
        url,
        thumbnail: { type: 'image', url: 'https://kept.example/1', status, durationSec: 60 },
      },
    })
  const picture = { kind: 'picture', url: 'https://kept.example/1', duration: '1:00' }
  expect(viewOf(film('stored'), null).picture).toEqual(picture)
  expect(viewOf(film('external'), null).picture).toEqual({ kind: 'site', letter: 'F' })
})

const event = { ...NO_EVENT_COLUMNS, startsAt: '2026-03-02T19:00:00Z' }

test.each([
  [savedThing('movie_tv', { year: 1972, position: { season: 2, episode: 3 } }), 'S2 E3 · 1972'],
  [
    savedThing('product', { brand: 'Braun', price: { amount: 9.5, currency: 'EUR' } }),
    'Braun · €9.50',
  ],
  [savedThing('product', { price: { amount: 12, currency: 'GBP' } }), '£12'],
  [savedThing('product', { price: { amount: 12, currency: '?' } }), '12 ?'],
  [savedThing('podcast', { showName: 'Talk', publishedAt: '2025-12-24' }), 'Talk · 24 Dec 2025'],
  [savedThing('event', { venueName: 'Hall' }, { event }), '2 Mar, 7pm · Hall'],
  [savedThing('place', {}, { formattedAddress: 'Hafen 1' }), 'Hafen 1'],
  [savedThing('topic'), null],
])('describes a saved thing as "$1"', (saved, text) => {
  const view = thingView({ key: 'a', cardKind: 'other', named: null, saved }, context)
  expect(view).toMatchObject({
    title: 'Dune',
    line: facts(text),
    addedText: 'Dune',
    isSure: false,
  })
})

const wifi = { kind: 'other', match: { site: 'Wi-Fi', code: 'x' } } as const

test.each([
  ['found', {}, null, ['open', 'add', 'open add save copy reject remove']],
  [
    'only a possible match',
    { status: 'possible' },
    null,
    ['open', null, 'open add save copy confirm reject remove'],
  ],
  ['not found', { status: 'none', match: null }, null, ['search', 'search', 'search save remove']],
  ['being looked up', { status: 'looking', match: null }, null, [null, null, 'remove']],
  ['a phone number', { match: { url: 'tel:1' } }, null, ['open', null, 'open add copy remove']],
  ['a Wi-Fi network', wifi, null, ['copy', 'copy', 'copy remove']],
  [
    'a Wi-Fi network without a password',
    { ...wifi, match: { site: 'Wi-Fi' } },
    null,
    [null, null, 'remove'],
  ],
  ['saved', { match: null }, savedThing('book'), ['open', null, 'open add save remove']],
] as const)('offers actions for a thing that is %s', (_, given, saved, [tap, trailing, menu]) => {
  const view = viewOf(namedThing(given), saved)
  expect(thingActions(view)).toEqual({ tap, trailing, menu: menu.split(' ') })
})

const productUrl = 'https://shop.example/lamp'
const price = { amount: 9, currency: 'EUR' }

test.each([
  ['a product with a price', 'Buy', 'product', { productUrl, price }, null],
  ['a product that the person owns', 'Open page', 'product', { productUrl, price }, 'owned'],
  ['a product without a price', 'Open page', 'product', { productUrl }, null],
  [
    'a product from a post',
    'Open post',
    'product',
    { productUrl: 'https://www.instagram.com/p/abc', price },
    null,
  ],
  ['an event', 'Get tickets', 'event', { ticketRef: 'https://hall.example/1' }, null],
  ['an event with an unsafe link', undefined, 'event', { ticketRef: 'javascript:alert(1)' }, null],
  ['a book without a link', undefined, 'book', {}, null],
] as const)('offers the right link, or none, for %s', (_, label, kind, attributes, state) => {
  const saved = savedThing(kind, attributes, { state })
  const view = thingView({ key: 'a', cardKind: 'other', named: null, saved }, context)
  expect(view.outside?.label).toBe(label)
  expect(thingActions(view).menu.includes('outside')).toBe(label !== undefined)
})

test.each([
  ['the note itself contains', {}, `See ${url}`],
  ['is in one of the note’s photos', { at: { photo: 1 } }, ''],
])('doesn’t offer to reject a link that %s', (_where, fields, noteContent) => {
  const view = viewOf(namedThing(fields), null, { noteContent })
  expect(thingActions(view).menu).not.toContain('reject')
})

test('leads to the settings if a thing can’t be looked up because AI is off', () => {
  const view = viewOf(namedThing({ status: 'looking', match: null }), null, { isAiOff: true })
  expect(view).toMatchObject({ line: facts('AI processing is off'), picture: { glyph: 'kind' } })
  expect(thingActions(view)).toMatchObject({ tap: 'settings', trailing: 'settings' })
})
