import { newId } from '@fendles/core/ids/recordId'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestSite, type TestSite } from '../links/testSite'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'

const ARTICLE = `<article>${'<p>One more paragraph about this and that, for those who read on.</p>'.repeat(20)}</article>`
const PICTURE = 'GIF89a\x03\0\x02\0'

let site: TestSite
/** The server must not read this site: it's on the same machine, but not in `ownSites`. */
const privateSite = await startTestSite()
let server: TestServer

beforeAll(async () => {
  site = await startTestSite()
  server = await startTestServer({ ownSites: [site.origin] })
  for (const { pages } of [site, privateSite]) {
    pages.set('/picture.gif', (response) =>
      response.setHeader('content-type', 'image/gif').end(PICTURE),
    )
  }
})
afterAll(async () => {
  await server.stop()
  await site.stop()
  await privateSite.stop()
})

const offer = { price: '1,249.50', priceCurrency: 'eur', availability: 'http://schema.org/SoldOut' }

type Case = {
  data?: object | object[]
  head?: string
  body?: string
  thing: [kind: string, name: string] | null
  details?: object
  starts?: string
}

const CASES: Record<string, Case> = {
  'a product': {
    data: {
      '@type': 'Product',
      name: 'Anna&#x27;s kettle &amp; <b>cup</b>, 3 < 4',
      brand: { name: 'Ace' },
      offers: [offer],
    },
    thing: ['product', "Anna's kettle & cup , 3 < 4"],
    details: {
      price: { amount: 1249.5, currency: 'EUR' },
      availability: 'out_of_stock',
      merchant: 'The Site',
      brand: 'Ace',
    },
  },
  'a product in its meta tags': {
    head: `<meta property="og:type" content="product"><meta property="product:price:amount" content="12">
      <meta property="product:price:currency" content="SEK">`,
    thing: ['product', 'The page'],
    details: { price: { amount: 12, currency: 'SEK' } },
  },
  'a product whose price is only in its meta tags': {
    head: `<meta property="product:price:amount" content="9.90">
      <meta property="product:price:currency" content="CHF">`,
    data: { '@type': 'Product', name: 'The page', brand: 'Ace' },
    thing: ['product', 'The page'],
    details: { price: { amount: 9.9, currency: 'CHF' }, brand: 'Ace' },
  },
  'a product that has another name in its meta tags': {
    head: '<meta property="og:type" content="product">',
    data: { '@type': 'product', name: 'Page 3', offers: offer },
    thing: ['product', 'Page 3'],
    details: { price: { amount: 1249.5, currency: 'EUR' } },
  },
  'a product in its markup': {
    body: `<div itemscope itemtype="http://schema.org/Product"><h1 itemprop="name">Kettle</h1>
      <span itemprop="brand" itemscope><meta itemprop="name" content="Ace"></span>
      <div itemprop="offers" itemscope><span itemprop="price">71,91 € <s>79,90 €</s></span>
      <meta itemprop="priceCurrency" content="EUR">
      <link itemprop="availability" href="http://schema.org/InStock"></div></div>`,
    thing: ['product', 'Kettle'],
    details: {
      price: { amount: 71.91, currency: 'EUR' },
      availability: 'in_stock',
      brand: 'Ace',
    },
  },
  'a café in its markup': {
    body: `<div itemscope itemtype="http://schema.org/CafeOrCoffeeShop">
      <b itemprop="name">The page</b><i itemprop="telephone">031 12 34 56</i></div>`,
    thing: ['place', 'The page'],
    details: { subtype: 'cafe', phone: '031 12 34 56' },
  },
  'a recording, called an item of a shop': {
    head: '<meta property="og:type" content="product.item">',
    data: { '@type': 'AudioObject', name: 'The page' },
    thing: null,
  },
  'a recording that is part of a show': {
    head: '<meta property="og:type" content="product.item">',
    data: { '@type': 'AudioObject', name: 'The night ferry', isPartOf: 'Slow Carriages' },
    thing: ['podcast', 'The night ferry'],
    details: { subtype: 'episode', showName: 'Slow Carriages' },
  },
  'two products, one of them named like the page': {
    data: [
      { '@type': 'Product', name: 'The', offers: offer },
      {
        '@type': 'Product',
        name: 'The page',
        offers: { price: '1 299,00', priceCurrency: 'SEK' },
      },
    ],
    thing: ['product', 'The page'],
    details: { price: { amount: 1299, currency: 'SEK' } },
  },
  'a price that isn’t a number': {
    data: { '@type': 'Product', name: 'Vase', offers: { price: 'ask us', priceCurrency: 'EUR' } },
    thing: ['product', 'Vase'],
    details: { price: undefined },
  },
  'several products, none of them named like the page': {
    data: ['Vase', 'Bowl'].map((name) => ({ '@type': 'Product', name, offers: offer })),
    thing: ['website', 'The page'],
  },
  'an article that is sold as a product': {
    data: [
      { '@type': 'Article', headline: 'The page' },
      { '@type': 'Product', name: 'The page', offers: offer },
    ],
    body: ARTICLE,
    thing: ['article_paper', 'The page'],
  },
  'an article next to the dates of an event': {
    data: { '@type': 'Event', name: 'Spring fair', startDate: '2026-03-01' },
    body: ARTICLE,
    thing: ['article_paper', 'The page'],
  },
  'books, one of them with a name that is only part of a word in the title': {
    data: ['Pag', 'Crowd'].map((name) => ({ '@type': 'Book', name })),
    thing: ['website', 'The page'],
  },
  'a book': {
    data: {
      '@graph': [
        {
          '@type': 'Book',
          name: 'The Skerry',
          author: [{ name: 'Maj' }, 'Per'],
          isbn: 9781402894626,
          numberOfPages: '212',
          genre: 'Nature writing / Non-fiction',
          datePublished: 'soon',
        },
      ],
    },
    thing: ['book', 'The Skerry'],
    details: {
      authors: ['Maj', 'Per'],
      isbn13: '9781402894626',
      pageCount: 212,
      genres: ['Nature'],
      publishedAt: undefined,
    },
  },
  'a film with ten thousand actors': {
    data: {
      '@type': 'Movie',
      name: 'Crowd',
      datePublished: '1967-12-16',
      duration: 'PT2H4M',
      actor: Array.from({ length: 10_000 }, (_, index) => ({ name: `Actor ${index}` })),
    },
    thing: ['movie_tv', 'Crowd'],
    details: {
      year: 1967,
      runtimeMinutes: 124,
      cast: expect.toSatisfy((cast) => cast.length === 20),
    },
  },
  'an episode of a series': {
    data: {
      '@type': 'TVEpisode',
      name: 'The Well',
      episodeNumber: 5,
      partOfSeason: { seasonNumber: 2 },
      partOfSeries: { name: 'Harbour' },
    },
    thing: ['movie_tv', 'Harbour'],
    details: { subtype: 'series', position: { season: 2, episode: 5 } },
  },
  'a podcast': {
    data: {
      '@type': 'PodcastEpisode',
      name: 'The night ferry',
      episodeNumber: 27,
      duration: 'PT58M',
      partOfSeries: { name: 'Slow Carriages' },
    },
    thing: ['podcast', 'The night ferry'],
    details: { showName: 'Slow Carriages', episodeNumber: 27, durationMinutes: 58 },
  },
  'a paper': {
    head: `<meta name="citation_title" content="On shade"><meta name="citation_author" content="Yusuf, A.">
      <meta name="citation_author" content="Lind, P."><meta name="citation_publication_date" content="2024/09/01">
      <meta name="citation_firstpage" content="101"><meta name="citation_lastpage" content="118">`,
    thing: ['article_paper', 'On shade'],
    details: {
      subtype: 'paper',
      authors: ['Yusuf, A.', 'Lind, P.'],
      publishedAt: '2024-09-01',
      pageCount: 18,
    },
  },
  'an event': {
    data: {
      '@type': 'MusicEvent',
      name: 'Choir night',
      startDate: '2027-03-20T19:30+01:00',
      location: { name: 'The shed' },
      offers: { price: 12, url: 'https://tickets.test/choir' },
    },
    thing: ['event', 'Choir night'],
    details: { venueName: 'The shed', ticketRef: 'https://tickets.test/choir' },
    starts: '2027-03-20T18:30:00.000000Z',
  },
  'an app': { data: { '@type': 'MobileApplication', name: 'Tides' }, thing: ['other', 'Tides'] },
  'a one-minute English article with a Japanese word': {
    data: { '@type': 'NewsArticle', author: { name: 'Ida' } },
    body: ARTICLE.replace('this', '寿司'),
    thing: ['article_paper', 'The page'],
    details: { subtype: 'article', authors: ['Ida'], readingMinutes: 1 },
  },
  'an article and a product': {
    data: [{ '@type': 'Article' }, { '@type': 'Product', name: 'Vase', offers: offer }],
    body: ARTICLE,
    thing: ['article_paper', 'The page'],
  },
  'only a title and an icon': {
    head: '<link rel="icon" href="/old.ico"><link rel="apple-touch-icon" href="/picture.gif">',
    thing: ['website', 'The page'],
    details: { siteName: 'The Site', iconUrl: expect.stringContaining('/files/pictures/') },
  },
  'a recipe, which is saved separately': {
    data: [{ '@type': 'Recipe', name: 'Soup' }, { '@type': 'Article' }],
    body: ARTICLE,
    thing: null,
  },
  'scripts in names and addresses': {
    data: {
      '@type': 'Product',
      name: '<script>alert(1)</script>\u202eVase\0',
      url: 'javascript:alert(1)',
      image: 'javascript:alert(1)',
      offers: { price: 1e300, priceCurrency: 'EUR' },
    },
    thing: ['product', 'alert(1) Vase'],
    details: { price: undefined, imageUrl: undefined },
  },
  'a character in its title that reverses the text after it': {
    head: '<meta property="og:title" content="Sum\u202egpj.exe">',
    thing: ['website', 'Sum gpj.exe'],
  },
  'a picture on the server’s own machine': {
    data: { '@type': 'Book', name: 'Inside', image: `${privateSite.origin}/picture.gif` },
    thing: ['book', 'Inside'],
    details: { coverUrl: undefined },
  },
}

test.concurrent.for(Object.entries(CASES))(
  'finds the thing, if there is one, on a page with %s',
  async ([what, page], { expect }) => {
    const { data, head = '', body = '', thing, details, starts } = page
    const person = await openTestAccount(server)
    await person.allowAi()
    const path = `/${encodeURIComponent(what)}`
    site.pages.set(
      path,
      `<html><head>${head}<meta property="og:title" content="The page">
    <meta property="og:site_name" content="The Site">
    <script type="application/ld+json">${JSON.stringify(data ?? {}).replaceAll('</', '<\\/')}</script>
    </head><body>${body}</body></html>`,
    )
    const id = await save(person, site.origin + path)
    const status = () => person.rows.find(note_sources, id)?.read_status
    await expect.poll(status).toMatch(/^(?:read|partial)$/)
    const [found] = thingsOn(person, id)
    expect(found ? [found.kind, found.name] : null).toEqual(thing)
    expect(found?.starts_at ?? undefined).toBe(starts)
    const attributes = JSON.parse(found?.attributes ?? '{}')
    expect(attributes).toMatchObject(withoutMissing(details))
    for (const [name, value] of Object.entries(details ?? {})) {
      if (value === undefined) expect(attributes).not.toHaveProperty(name)
    }
    const marks = Object.keys(JSON.parse(found?.attribute_meta ?? '{}'))
    expect(marks.sort()).toEqual(Object.keys(attributes).sort())
  },
)

const withoutMissing = (details: object = {}) =>
  Object.fromEntries(Object.entries(details).filter(([, value]) => value !== undefined))

async function save(person: TestAccount, content: string) {
  const id = newId()
  await person.push(noteOp(id, { content, source: 'text' }))
  return id
}

function thingsOn({ rows }: TestAccount, noteId: string) {
  const links = rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  return links.flatMap(({ entity_id }) => rows.find(things, entity_id) ?? [])
}
