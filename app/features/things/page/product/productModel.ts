import type { Moment } from '@fendles/app/base/dates/useMoment'
import { shopPage } from '@fendles/app/parts/things/productLink'
import {
  type ProductAttributes,
  priceMark,
  productPrice,
} from '@fendles/app/parts/things/productPrice'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { kindChangeRefusal } from '@fendles/core/things/kindChange'
import { parseThingAttributes } from '@fendles/core/things/thingAttributes'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import { factLine } from '@fendles/core/wording/factLine'

type Thing = ThingOnPage['thing']

type ProductFact = { id: string; title: string; meta: string | null }

export function productModel(thing: Thing, moment: Moment) {
  const product = parseThingAttributes('product', thing.attributes)
  const price = productPrice(product, { meta: thing.attributeMeta, now: moment.now })
  const mark = priceMark(thing.attributeMeta)
  const shop = price ? (product.merchant?.trim() ?? '') : ''
  return {
    imageUrl: thingPictureUrl(product),
    byline: productByline(thing.name, product, shop),
    price: price && {
      figure: price.figure,
      where: factLine([price.stock, shop && `at ${shop}`]),
      /** When the price was read from the shop. */
      readAt: mark && mark.source !== 'user' ? mark.fetchedAt : null,
    },
    canCheckPrice: canCheckPrice(thing),
    facts: productFacts(product, moment),
    state: ownedState(thing, moment),
    canBeTask:
      thing.state === null && kindChangeRefusal({ from: 'product', to: 'task' }, thing) === null,
  }
}

/** A price that the person has typed is never overwritten by a shop's. */
export function canCheckPrice({ attributes, attributeMeta }: Thing): boolean {
  const product = parseThingAttributes('product', attributes)
  const isFromShop = priceMark(attributeMeta)?.source !== 'user'
  return product.price !== undefined && shopPage(product) !== null && isFromShop
}

const PRICE_STALE_MS = 86_400_000

export function isPriceStale(thing: Thing, now: number): boolean {
  const mark = priceMark(thing.attributeMeta)
  return canCheckPrice(thing) && mark !== null && now - Date.parse(mark.fetchedAt) > PRICE_STALE_MS
}

/** The brand and model, if the name doesn't contain them. Leaves out the shop's own brand. */
export function productByline(
  name: string,
  { brand = '', model = '' }: Pick<ProductAttributes, 'brand' | 'model'>,
  shop: string,
): string | null {
  const [nameWords, brandWords, shopWords] = [name, brand, shop].map(wordsOf) as [
    Words,
    Words,
    Words,
  ]
  const isShopsOwn = shopWords.length > 0 && startsWith(brandWords, shopWords)
  const isModelSaid = [nameWords, brandWords].some((words) =>
    containsSequence(words, wordsOf(model)),
  )
  return factLine([
    !containsSequence(nameWords, brandWords) && !isShopsOwn && brand,
    !isModelSaid && model,
  ])
}

type Words = readonly string[]

function wordsOf(text: string): Words {
  return text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []
}

function containsSequence(words: Words, run: Words): boolean {
  return run.length === 0 || words.some((_, index) => startsWith(words.slice(index), run))
}

function startsWith(words: Words, start: Words): boolean {
  return start.every((word, index) => words[index] === word)
}

function productFacts(product: ProductAttributes, moment: Moment): ProductFact[] {
  const variants = product.variants?.flatMap((variant) => variant.trim() || []) ?? []
  const [variant] = variants
  const warranty = dayToken(product.warrantyUntil, moment)
  const serial = product.serialNumber?.trim()
  const facts: ProductFact[] = []
  if (variant && variants.length === 1) facts.push({ id: 'variant', title: variant, meta: null })
  if (warranty) facts.push({ id: 'warranty', title: 'Warranty', meta: `until ${warranty}` })
  if (serial) facts.push({ id: 'serial', title: 'Serial number', meta: serial })
  return facts
}

type OwnedState = { title: string; qualifier: string | null; isOwned: boolean }

function ownedState({ state, stateAt }: Thing, moment: Moment): OwnedState {
  if (state === 'owned') {
    const day = dayToken(stateAt, moment)
    return { title: 'Owned', qualifier: day && ` · ${day}`, isOwned: true }
  }
  const title = state === 'considering' ? 'Considering' : 'Not owned'
  return { title, qualifier: null, isOwned: false }
}
