import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { LookUpAgainRequest } from '@fendles/core/wire/lookUpAgain'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startTestSite, type TestSite } from '../links/testSite'
import { openTestAccount, type TestAccount, thingOp } from '../operations/testAccount'
import { startTestServer, type TestServer } from '../testServer'

const FILMS = [
  {
    id: '101',
    subtype: 'film',
    title: 'The Weather House',
    year: 1967,
    director: 'Lucien Abadie',
    runtimeMinutes: 124,
    watch: { GB: { stream: [{ name: 'Lantern' }] } },
  },
  { id: '105', subtype: 'film', title: 'Low Water', year: 1972, director: 'Mira Halden' },
  { id: '106', subtype: 'film', title: 'Low Water', year: 2002, cast: ['Grant Selby'] },
]

let site: TestSite
let folder: string
let server: TestServer
let anna: TestAccount

beforeAll(async () => {
  site = await startTestSite()
  folder = mkdtempSync(join(tmpdir(), 'fendles-films-'))
  const films = join(folder, 'films.json')
  writeFileSync(films, JSON.stringify(FILMS))
  server = await startTestServer({ ownSites: [site.origin], films })
})
afterAll(async () => {
  await server.stop()
  await site.stop()
  rmSync(folder, { recursive: true })
})
beforeEach(async () => {
  anna = await openTestAccount(server)
  await anna.allowAi()
})

function shopPage(price: string | number, stock = 'InStock') {
  const offers = { price, priceCurrency: 'EUR', availability: stock }
  const data = JSON.stringify({ '@type': 'Product', name: 'Can', offers })
  return `<title>Can</title><script type="application/ld+json">${data}</script>`
}

async function save(kind: string, name: string, details: object = {}, marks: object = {}) {
  const id = newId()
  await anna.push(thingOp(id, { kind, name, attributes: details, attributeMeta: marks }))
  return id
}

const saveCan = (marks = {}) =>
  save('product', 'Can', { price: PRICE, productUrl: `${site.origin}/can` }, marks)

const PRICE = { amount: 40, currency: 'EUR' }

async function lookUp(id: string, request: LookUpAgainRequest) {
  const answer = await anna.ask(paths.thing.lookUpAgain(id as never), {
    method: 'POST',
    body: request,
  })
  return answer.ok ? answer.json() : answer.status
}

const detailsOf = (id: string) => JSON.parse(anna.rows.find(things, id)?.attributes ?? '{}')

const failing = (response: ServerResponse) => void response.writeHead(503).end()

test.each([
  ['the price has changed', shopPage(42), { status: 'written', priceChanged: true }, 42],
  ['the price is the same', shopPage('40.00'), { status: 'written', priceChanged: false }, 40],
  ['the shop’s page has no price', shopPage('on request'), { status: 'no_price' }, 40],
  ['the shop’s page is gone', undefined, { status: 'no_page' }, 40],
  ['the shop’s server fails', failing, { status: 'unreadable', reason: 'timed_out' }, 40],
])('a price check gives the right answer if %s', async (_what, page, price, amount) => {
  site.pages.delete('/can')
  if (page) site.pages.set('/can', page)
  const can = await saveCan()
  expect(await lookUp(can, { part: 'price' })).toMatchObject({ status: 'price_checked', price })
  expect(detailsOf(can).price.amount).toBe(amount)
  const secondAnswer = price.status === 'unreadable' ? { price } : { status: 'just_checked' }
  expect(await lookUp(can, { part: 'price' })).toMatchObject(secondAnswer)
})

test('doesn’t read a shop’s page if the person has set the price or AI is off', async () => {
  const onRequest = vi.fn()
  site.pages.set('/can', (response) => {
    onRequest()
    response.end()
  })
  const pricedByPerson = await saveCan({
    price: { source: 'user', fetchedAt: '2026-01-01T00:00:00Z' },
  })
  expect(await lookUp(pricedByPerson, { part: 'price' })).toMatchObject({
    price: { status: 'person_set' },
  })
  const cup = await save('product', 'Cup', { productUrl: 'file:///etc/passwd' })
  expect(await lookUp(cup, { part: 'price' })).toMatchObject({ price: { status: 'no_page' } })
  await anna.allowAi('declined')
  expect(await lookUp(await saveCan(), { part: 'price' })).toBe(403)
  expect(onRequest).not.toHaveBeenCalled()
})

test('keeps a price that is typed while the shop’s page is being read', async () => {
  const can = await saveCan()
  site.pages.set('/can', async (response) => {
    const mark = { source: 'user', fetchedAt: new Date().toISOString() }
    const typed = { attributes: { price: { ...PRICE, amount: 1 } }, attributeMeta: { price: mark } }
    await anna.push(thingOp(can, typed))
    response.setHeader('content-type', 'text/html').end(shopPage(42))
  })
  expect(await lookUp(can, { part: 'price' })).toMatchObject({ price: { status: 'person_set' } })
  expect(detailsOf(can).price.amount).toBe(1)
})

test('allows sixty look-ups an hour', async () => {
  const cans = await Promise.all(Array.from({ length: 61 }, () => save('product', newId())))
  const answers = []
  for (const can of cans) answers.push(await lookUp(can, { part: 'price' }))
  expect(answers.at(59)).toMatchObject({ price: { status: 'no_page' } })
  expect(answers.at(60)).toBe(429)
  expect(await lookUp(newId(), { part: 'price' })).toBe(404)
})

test('finds a film by its name and says where to watch it', async () => {
  const film = await save(
    'movie_tv',
    'The Weather House (1967)',
    { director: 'Me' },
    { director: SET_BY_PERSON },
  )
  const match = { part: 'match', region: 'GB' } as const
  expect(await lookUp(film, match)).toMatchObject({
    status: 'matched',
    match: { title: 'The Weather House', year: 1967 },
    rematched: true,
    changed: expect.arrayContaining(['year', 'runtimeMinutes']),
    kept: ['director'],
    providers: { status: 'written', listsChanged: true },
  })
  expect(detailsOf(film)).toMatchObject({
    director: 'Me',
    runtimeMinutes: 124,
    watchProviders: { region: 'GB', stream: [{ name: 'Lantern' }] },
  })
  expect(await lookUp(film, match)).toEqual({ status: 'just_checked' })
  const providers = (region: string) => lookUp(film, { part: 'providers', region })
  expect(await providers('PT')).toMatchObject({ providers: { status: 'cleared', region: 'PT' } })
  expect(detailsOf(film)).not.toHaveProperty('watchProviders')

  const same = await save('movie_tv', 'The Weather House')
  const saved = { status: 'already_saved', deleted: false, entityId: film }
  expect(await lookUp(same, match)).toEqual(saved)
  // After a rename, the film is looked up by its new name.
  const name = 'Low Water'
  await anna.push({ entity: 'entity', entityId: film, op: 'upsert', payload: { name } })
  expect(await lookUp(film, match)).toMatchObject({ status: 'candidates' })
  await anna.push({ entity: 'entity', entityId: film, op: 'delete' })
  expect(await lookUp(same, match)).toMatchObject({ status: 'matched' })
})

const SET_BY_PERSON = { source: 'user', fetchedAt: '2026-01-01T00:00:00Z' }

test('lets the person choose between two films with the same name, and choose again', async () => {
  const film = await save('movie_tv', 'Low Water')
  const candidates = async () =>
    (await lookUp(film, { part: 'match' })).candidates.map(
      ({ year, current }: { year: number; current: boolean }) => [year, current],
    )
  expect(await candidates()).toEqual([
    [1972, false],
    [2002, false],
  ])
  const pick = (tmdbId: string) =>
    lookUp(film, { part: 'match', pick: { tmdbId, subtype: 'film' } })
  expect(await pick('105')).toMatchObject({ status: 'matched', rematched: true })
  expect(await candidates()).toEqual([
    [1972, true],
    [2002, false],
  ])
  expect(await pick('106')).toMatchObject({ match: { year: 2002 }, rematched: true })
  // No details of the previous film are left.
  expect(detailsOf(film)).toEqual({
    tmdbId: '106',
    subtype: 'film',
    year: 2002,
    cast: ['Grant Selby'],
  })
  expect(await pick('101')).toBe(422)
})

test('says that there is no film catalogue', async () => {
  const plain = await startTestServer()
  anna = await openTestAccount(plain)
  await anna.allowAi()
  const film = await save('movie_tv', 'The Weather House')
  const refused = { status: 'refused', reason: 'not_configured', httpStatus: null }
  expect(await lookUp(film, { part: 'match' })).toEqual(refused)
  expect(await lookUp(film, { part: 'price' })).toEqual({ status: 'not_supported' })
  await plain.stop()
})
