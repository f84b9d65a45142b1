import { productLink } from '@fendles/app/parts/things/productLink'
import { MOMENT, testNote, testPage, testThing } from '@fendles/app/parts/things/testThing'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import type { LookUpAgainAnswer, PriceResult } from '@fendles/core/wire/lookUpAgain'
import { expect, test } from 'vitest'
import { priceCheckMessage } from './priceCheckMessage'
import {
  canCheckPrice,
  claimPriceCheck,
  isPriceStale,
  productByline,
  productModel,
} from './productModel'

const price = { amount: 12, currency: 'GBP' }
const productUrl = 'https://shop.example/kettle'
const post = 'https://www.instagram.com/p/1'
const readAt = (fetchedAt: string, source = 'source_page') => ({
  attributeMeta: { price: { source, fetchedAt } },
})

test.each([
  [
    'nothing that the name already contains',
    'Acme Kettle 2',
    { brand: 'Acme', model: '2' },
    '',
    null,
  ],
  ['the brand and the model', 'Kettle', { brand: 'Acme', model: 'K-200' }, '', 'Acme · K-200'],
  [
    'neither the shop’s own brand nor a model that the brand already contains',
    'Kettle',
    { brand: 'Acme Home', model: 'home' },
    'Acme',
    null,
  ],
  ['only the brand if the model is unknown', 'Kettle', { brand: 'Acme Home' }, '', 'Acme Home'],
  [
    'only the model if the brand is a dash',
    'Kettle',
    { brand: ' – ', model: ' K 1 ' },
    'Acme',
    'K 1',
  ],
])('below the name of a product, shows %s', (_what, name, product, shop, byline) => {
  expect(productByline(name, product, shop)).toBe(byline)
})

test.each([
  ['a product with a price', { price, productUrl }, null, 'Buy'],
  ['a product that the person owns', { price, productUrl }, 'owned', 'Open page'],
  ['a product without a price', { productUrl }, null, 'Open page'],
  ['a product from a post', { price, productUrl: post }, null, 'Open post'],
  [
    // The link opens the note's `sourceUrl` instead of `productUrl`.
    'a product with an unsafe address',
    { price, productUrl: 'javascript:alert(1)' },
    null,
    'Open page',
  ],
])('the link of %s is called “$3”', (_what, attributes, state, label) => {
  const notes = [testNote('note', { sourceUrl: 'https://blog.example/kettles' })]
  const page = testPage(testThing('product', attributes, { state }), { notes })
  expect(productLink(page)?.label).toBe(label)
})

const DAY_MS = 86_400_000
const time = '2026-03-01T12:00:00.000Z'

test.each([
  [
    'a price from a shop can be checked, and is outdated when more than a day old',
    { price, productUrl },
    readAt(time),
    true,
    false,
    true,
  ],
  [
    'a price that a person typed can’t be checked',
    { price, productUrl },
    readAt(time, 'user'),
    false,
    false,
    false,
  ],
  [
    'a price of unknown age can be checked, but never counts as outdated',
    { price, productUrl },
    {},
    true,
    false,
    false,
  ],
  [
    'a price from a post can’t be checked',
    { price, productUrl: post },
    readAt(time),
    false,
    false,
    false,
  ],
  ['a missing price can’t be checked', { productUrl }, readAt(time), false, false, false],
])('%s', (_, attributes, given, canCheck, isStaleAfterADay, isStaleLater) => {
  const thing = testThing('product', attributes, given)
  expect(canCheckPrice(thing)).toBe(canCheck)
  expect(isPriceStale(thing, Date.parse(time) + DAY_MS)).toBe(isStaleAfterADay)
  expect(isPriceStale(thing, Date.parse(time) + DAY_MS + 1)).toBe(isStaleLater)
})

test('lists the details of a product', () => {
  const attributes = { variants: [' ', 'Blue '], warrantyUntil: '2027-05-01', serialNumber: ' 7 ' }
  expect(productModel(testThing('product', attributes), MOMENT).facts).toEqual([
    { id: 'variant', title: 'Blue', meta: null },
    { id: 'warranty', title: 'Warranty', meta: 'until 1 May 2027' },
    { id: 'serial', title: 'Serial number', meta: '7' },
  ])
})

test('lists no variant if there are several, and no warranty without a valid date', () => {
  const many = testThing('product', { variants: ['Blue', 'Red'], warrantyUntil: 'soon' })
  expect(productModel(many, MOMENT).facts).toEqual([])
})

test.each([
  [null, 'Not owned', true],
  ['considering', 'Considering', false],
  ['owned', 'Owned', false],
])('shows the state %s as "%s"', (state, title, canBeTask) => {
  const model = productModel(testThing('product', {}, { state }), MOMENT)
  expect(model).toMatchObject({ state: { title, qualifier: null }, canBeTask })
})

const answered = (overrides: Partial<PriceResult>): LookUpAgainAnswer => ({
  status: 'price_checked',
  price: {
    status: 'written',
    priceChanged: false,
    stockChanged: false,
    reason: null,
    ...overrides,
  },
})

test.each([
  [answered({ priceChanged: true, stockChanged: true }), 'Price updated'],
  [answered({ stockChanged: true }), 'Stock updated · same price'],
  [answered({}), 'Checked · same price'],
  [answered({ status: 'person_set' }), 'You set this price · not checked'],
  [answered({ status: 'no_price' }), 'Couldn’t check · the shop’s page shows no price now'],
  [
    answered({ status: 'unreadable', reason: 'blocked' }),
    'Couldn’t check · the shop blocked the check',
  ],
  [answered({ status: 'unreadable', reason: '?' }), 'Couldn’t check · the shop’s page was empty'],
  [{ status: 'not_supported' } as const, 'Couldn’t check'],
])('describes the result of a price check as “$1”', (answer, text) => {
  expect(priceCheckMessage({ ok: true, answer }).text).toBe(text)
})

test('checks a price automatically at most once an hour, and remembers the last 500 products', () => {
  const hour = 3_600_000
  const ids = Array.from({ length: 501 }, (_, index) => idFrom<ThingId>(`product ${index}`))
  const [first, second] = ids as [ThingId, ThingId]
  expect(claimPriceCheck(first, 0)).toBe(true)
  expect(claimPriceCheck(first, hour - 1)).toBe(false)
  expect(claimPriceCheck(first, hour)).toBe(true)
  for (const id of ids.slice(1)) claimPriceCheck(id, hour)
  expect(claimPriceCheck(second, hour)).toBe(false)
  expect(claimPriceCheck(first, hour)).toBe(true)
})
