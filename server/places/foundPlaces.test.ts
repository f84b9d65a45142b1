/*
 * Checks which places the server finds in saved notes, and where their positions come from:
 * structured data on linked pages, map links, bare coordinates and names that the AI picks out.
 * Most tests open a new account, save a note, poll until the server has dealt with it and then
 * look at the rows that reached the account. A local site serves the pages and a fake provider
 * gives the AI's answers. All tests share these and the server, so they stay apart through their
 * own accounts and page paths.
 */
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../ai/testProvider'
import { startTestSite, type TestSite } from '../links/testSite'
import { noteOp, openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'

let site: TestSite
let provider: TestProvider
let server: TestServer

beforeAll(async () => {
  site = await startTestSite()
  provider = await startTestProvider()
  // By default the AI finds nothing, so a place in most tests can only come from the page or the
  // text of the note.
  provider.answer = () => ({
    fendle_paths: [],
    new_fendle: null,
    confidence: 0,
    title: '',
    things: [],
    tasks: [],
  })
  server = await startTestServer({ ownSites: [site.origin], ai: provider.settings })
})
afterAll(async () => {
  await server.stop()
  provider.stop()
  await site.stop()
})

/**
 * The coordinates are strings here, while `LYKTA` expects numbers, so this also covers the
 * conversion.
 */
const CAFE = {
  '@type': 'CafeOrCoffeeShop',
  name: 'Café Lykta',
  telephone: '+46 31 12 34 56',
  openingHours: ['Mo-Fr 08:00-18:00', 'Sa 10:00-16:00'],
  geo: { latitude: '57.69871', longitude: '11.95512' },
  address: {
    streetAddress: 'Haga Nygata 4',
    postalCode: '413 01',
    addressLocality: 'Göteborg',
    addressCountry: 'SE',
  },
}
/**
 * The expected address is put together from the separate parts in `CAFE`, with the country code SE
 * written out as Sweden.
 */
const LYKTA = {
  name: 'Café Lykta',
  lat: 57.69871,
  lng: 11.95512,
  address: 'Haga Nygata 4, 413 01 Göteborg, Sweden',
}

/**
 * A field that is left out isn't compared, while null demands that the place has no such value.
 */
type Found = { name: string; lat?: number | null; lng?: number | null; address?: string | null }
type Case = {
  jsonLd: object | object[]
  title?: string
  place: Found | null
  details?: object
}

/**
 * Each key is both part of the test's name and the path of its page, so keys must be unique.
 * Several cases use the same café data and differ only in the title or in a second item, which
 * shows that the data alone doesn't decide. In the last case, latitude 95 is beyond the pole, so
 * the position is dropped but the place is kept, and an address of 10,000 characters has to be cut
 * to 250 at most.
 */
const PAGES: Record<string, Case> = {
  'a café': {
    jsonLd: CAFE,
    place: LYKTA,
    details: {
      subtype: 'cafe',
      phone: '+46 31 12 34 56',
      hours: ['Mon–Fri 08:00–18:00', 'Sat 10:00–16:00'],
    },
  },
  'a café in a guide': { jsonLd: CAFE, title: 'Café Lykta in Haga | The Guide', place: LYKTA },
  'jobs at a café': { jsonLd: CAFE, title: 'Jobs | Café Lykta', place: null },
  'a magazine with an office': {
    jsonLd: [{ ...CAFE, '@type': 'LocalBusiness' }, { '@type': 'NewsArticle' }],
    place: null,
  },
  'a product in a shop': {
    jsonLd: [CAFE, { '@type': 'Product', name: 'Café Lykta' }],
    place: null,
  },
  'a company without an address': {
    jsonLd: { '@type': 'LocalBusiness', name: 'Café Lykta' },
    place: null,
  },
  'a state': {
    jsonLd: { '@type': 'State', name: 'Café Lykta', address: 'Far away' },
    place: { name: 'Café Lykta', address: 'Far away' },
    details: { placeClass: 'region' },
  },
  'a café with invalid and malicious values': {
    jsonLd: {
      ...CAFE,
      name: 'Café Lykta<script>alert(1)</script>',
      telephone: '*#21#0900123456',
      openingHours: '<img src=x onerror=alert(1)>late',
      geo: { latitude: 95, longitude: 11.9 },
      address: 'Far '.repeat(2500),
    },
    place: {
      name: 'Café Lykta alert(1)',
      lat: null,
      address: expect.toSatisfy((text) => text.length <= 250),
    },
    details: { phone: undefined, hours: ['late'] },
  },
}

test.concurrent.for(Object.entries(PAGES))(
  'finds the place, if there is one, on a page about %s',
  async ([what, page], { expect }) => {
    const { jsonLd, title = 'Café Lykta', place, details = {} } = page
    const anna = await openPerson()
    const path = `/${encodeURIComponent(what)}`
    site.pages.set(path, pageOf(jsonLd, title))
    const id = await save(anna, `Coffee there? ${site.origin}${path}`)
    // The status shows that the page has been read. Without this wait, the cases that expect no
    // place would pass before the server had even looked.
    await expect.poll(() => anna.rows.find(note_sources, id)?.read_status).toBe('read')
    const [found] = placesOn(anna, id)
    // If `place` is null, `&&` passes the null on, and the test then demands that no place was
    // found.
    expect(found ? placeOf(found) : null).toEqual(place && expect.objectContaining(place))
    const attributes = JSON.parse(found?.attributes ?? '{}')
    // An expected `undefined` means that the attribute must be missing, as with the phone number
    // that was dropped.
    for (const [name, value] of Object.entries(details)) expect(attributes[name]).toEqual(value)
  },
)

/**
 * Names under `.invalid` never resolve, so these pages can't be read and everything has to come
 * from the link and the text around it.
 */
const MAP = 'https://map.invalid'

// Some links contain two positions, and the one of the place itself must win over the one of the
// map view: 57.69871 rather than 57.7 in the first, and 57.61 rather than 1.5 in the second. The
// name comes from the path, the link text, the words before the link, the brackets after the
// coordinates or the line above.
test.concurrent.for<[string, string, Found | null]>([
  [
    'a map link with a name in its path',
    `${MAP}/place/Caf%C3%A9+Lykta,+Haga+Nygata+4/@57.7,11.9,17z/data=!3d57.69871!4d11.95512`,
    { name: 'Café Lykta', lat: 57.69871, lng: 11.95512, address: 'Haga Nygata 4' },
  ],
  [
    'a map link with a link text',
    `Swim: [the flat **rocks**](${MAP}/?mlat=57.61&mlon=11.78#map=3/1.5/2.5)`,
    { name: 'the flat rocks', lat: 57.61, lng: 11.78, address: null },
  ],
  [
    'a map link after text on the same line',
    `Islands\n- Waffles until five: ${MAP}/?q=57.61,11.78`,
    { name: 'Waffles until five', lat: 57.61 },
  ],
  [
    'a map link with a name after its coordinates',
    `${MAP}/?q=57.61,11.78+(The+skerry)`,
    { name: 'The skerry', lat: 57.61 },
  ],
  [
    'a map link below a line of text',
    `The harbour\n\n${MAP}/#map=15/57.61/11.78`,
    { name: 'The harbour', lng: 11.78 },
  ],
  ['a map link with impossible coordinates', `The pole ${MAP}/?q=95.01,11.78`, null],
])('finds the place, if there is one, in %s', async ([, content, place], { expect }) => {
  const anna = await openPerson()
  const id = await save(anna, content)
  // Failing is the expected end of reading here, and it tells the test that the server is done
  // with the link.
  await expect.poll(() => anna.rows.find(note_sources, id)?.read_status).toBe('failed')
  const found = placesOn(anna, id).map(placeOf)
  // Compares the whole list, so a second place from the same link would fail the test too.
  expect(found).toEqual(place ? [expect.objectContaining(place)] : [])
})

test('gives a note a position as long as it contains only coordinates or a map link', async () => {
  const anna = await openPerson()
  const where = (id: string) => {
    const { lat, lng, place_label } = anna.rows.find(notes, id) ?? {}
    return [lat, lng, place_label]
  }
  // Neither note mentions Styrsö, so the server has to work out the label from the coordinates.
  const styrso = [57.6163, 11.7876, 'Styrsö']
  const [numbers, link] = ['57.6163, 11.7876', `${MAP}/@57.6163,11.7876,12z`]
  const ids = [await save(anna, numbers), await save(anna, link)]
  for (const id of ids) await expect.poll(() => where(id)).toEqual(styrso)
  // Once the text is no longer just coordinates, the position that was taken from it has to go as
  // well.
  await anna.push(noteOp(ids[0] ?? '', { content: 'Somewhere', contentBase: numbers }))
  await expect.poll(() => where(ids[0] ?? '')).toEqual([null, null, null])
  // The position belongs to the note itself; no separate place may be created for it.
  expect(anna.rows.where(things, Sql`"kind" = 'place'`)).toEqual([])
})

test('keeps a position that the person has set', async () => {
  const anna = await openPerson()
  const id = await save(anna, 'Somewhere')
  const newValue = { lat: 57.6, lng: 11.8, placeLabel: 'At the cabin' }
  const oldValue = { lat: null, lng: null, placeLabel: null }
  const payload = { itemId: id, itemContent: 'Somewhere', field: 'location', oldValue, newValue }
  await anna.push({ entity: 'correction', entityId: id, payload })
  // The new text has a map link, which makes the server look for a position again. The failed
  // status below shows that it has done so; checking earlier would prove nothing.
  const content = `Somewhere else ${MAP}/`
  await anna.push(noteOp(id, { content, contentBase: 'Somewhere' }))
  await expect.poll(() => anna.rows.find(note_sources, id)?.read_status).toBe('failed')
  expect(anna.rows.find(notes, id)).toMatchObject({ lat: 57.6, place_label: 'At the cabin' })
})

test('treats two cafés of a chain as two places, and one café on two pages as one', async () => {
  const anna = await openPerson()
  const address = { ...CAFE.address, streetAddress: 'Hamngatan 1', addressLocality: 'Kungälv' }
  const other = { ...CAFE, address, geo: { latitude: 57.871, longitude: 11.975 } }
  site.pages.set('/haga', pageOf(CAFE))
  // `JSON.stringify` leaves out undefined fields, so this page has no coordinates and can only be
  // matched by its name and address.
  site.pages.set('/haga-again', pageOf({ ...CAFE, geo: undefined }))
  site.pages.set('/kungalv', pageOf(other))
  const text = ['haga', 'haga-again', 'kungalv'].map((path) => `${site.origin}/${path}`).join(' ')
  // The first link can't be reached, which must not keep the server from reading the other three.
  await save(anna, `Coffee: https://first.invalid ${text}`)
  // Looks at all places of the account, so a duplicate would show up as a third entry.
  const latitudes = () => anna.rows.where(things, Sql`"kind" = 'place'`).map(({ lat }) => lat)
  await expect.poll(() => latitudes().sort()).toEqual([57.69871, 57.871])
})

test('keeps a corrected position when the page is read again, even if the server gets the correction late', async () => {
  const anna = await openPerson()
  // At first the page gives only a name, so the place starts without a position.
  site.pages.set('/moved', pageOf({ ...CAFE, geo: undefined, address: undefined }))
  const link = `${site.origin}/moved`
  const id = await save(anna, link)
  const place = () => placesOn(anna, id)[0]
  await expect.poll(place).toBeTruthy()
  const readAgain = async () => {
    const before = anna.rows.find(note_sources, id)?.updated_at
    expect(server.context.sources.readAgain(anna.userId, id)).toBe(true)
    await expect
      .poll(() => {
        const { read_status, updated_at } = anna.rows.find(note_sources, id) ?? {}
        // The status is already `read` from the previous time, so only a new `updated_at` proves
        // that the page was read again.
        return read_status === 'read' && updated_at !== before
      })
      .toBe(true)
  }
  const corrected = { lat: 59.3, lng: 18.1, formattedAddress: null, googlePlaceId: null }
  // The person makes the correction now, but the server only gets it after reading the page again.
  const correction = thingOp(place()?.id ?? '', corrected, {
    clientUpdatedAt: new Date().toISOString(),
  })

  site.pages.set('/moved', pageOf(CAFE))
  await readAgain()
  // The server doesn't know about the correction yet, so the position from the page is used for
  // now.
  expect(place()).toMatchObject({ lat: 57.69871 })
  await anna.push(correction)
  // Reading once more after the correction has arrived shows that the page can't overwrite it.
  await readAgain()
  // The address on the page belongs to the wrong position, so it isn't used.
  expect(place()).toMatchObject({ lat: 59.3, lng: 18.1, formatted_address: null })
  await save(anna, `Once more ${link}`)
  // The second note must link to the existing place: two links, but one place.
  await expect.poll(() => anna.rows.where(thingLinks, Sql`TRUE`).length).toBe(2)
  expect(anna.rows.where(things, Sql`"kind" = 'place'`)).toHaveLength(1)
})

test('gives a town its position if its name is unambiguous, and recognizes countries and regions', async () => {
  const anna = await openPerson()
  const names = ['Lisbon', 'Springfield', 'Peru', 'Bavaria', 'Café Lykta']
  const text = `By train: ${names.join(', ')}`
  provider.answer = (material) => {
    // The provider is shared and this answer is never reset, so material from anything but this
    // note still gets the empty answer.
    if (!material.startsWith(text))
      return { fendle_paths: [], new_fendle: null, confidence: 0, title: '', things: [], tasks: [] }
    // The AI gives no details, so the positions and classes expected below have to come from the
    // server itself.
    return { things: names.map((words) => ({ words, kind: 'place', details: null })), tasks: [] }
  }
  const id = await save(anna, text)
  await expect.poll(() => placesOn(anna, id)).toHaveLength(names.length)
  const places = placesOn(anna, id).map(({ name, lat, attributes }) => [
    name,
    lat,
    JSON.parse(attributes),
  ])
  // Only Lisbon gets a position, within 0.05 degrees of 38.7. Springfield is the name of many
  // towns, so it stays without one, and a country or region gets a class instead of a point.
  // Sorting makes the order of the rows irrelevant.
  expect(places.sort()).toEqual([
    ['Bavaria', null, { placeClass: 'region' }],
    ['Café Lykta', null, {}],
    ['Lisbon', expect.closeTo(38.7, 1), { subtype: 'town' }],
    ['Peru', null, { placeClass: 'country' }],
    ['Springfield', null, {}],
  ])
})

/**
 * Each call opens a separate account, so a test can count all places in its rows without seeing
 * those of tests that run at the same time.
 */
async function openPerson(): Promise<TestAccount> {
  const person = await openTestAccount(server)
  await person.allowAi()
  return person
}

/**
 * Returns once the note is pushed, not once its links are read, so callers have to poll for the
 * results.
 */
async function save(person: TestAccount, content: string) {
  const id: NoteId = newId()
  await person.push(noteOp(id, { content, source: 'text' }))
  return id
}

function pageOf(jsonLd: object, title = 'Café Lykta'): string {
  // A `</script>` inside a value would end the script element early. JSON reads `<\/` as `</`, so
  // the server still gets the original value.
  const data = JSON.stringify(jsonLd).replaceAll('</', '<\\/')
  return `<html><head><title>${title}</title><script type="application/ld+json">${data}</script></head>
    <body><p>Cardamom buns</p></body></html>`
}

function placesOn({ rows }: TestAccount, noteId: string) {
  const links = rows.where(thingLinks, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  // A link whose thing isn't among the account's rows is skipped, because `flatMap` drops the
  // empty array.
  const found = links.flatMap(({ entity_id }) => rows.find(things, entity_id) ?? [])
  return found.filter(({ kind }) => kind === 'place')
}

function placeOf(place: ReturnType<typeof placesOn>[number]): Found {
  const { name, lat, lng, formatted_address: address } = place
  return { name, lat, lng, address }
}
