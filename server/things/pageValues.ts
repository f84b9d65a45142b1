import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { productAvailabilityFrom } from '@fendles/core/things/productAvailability'
import { cutText } from '@fendles/core/values/cutText'
import { isRecord } from '@fendles/core/values/recordOf'
import { LONGEST_ADDRESS, LONGEST_NAME } from '../links/linkReading'
import { type DataObject, secondsIn } from '../links/structuredData'

// What pages say in a form for programs is often written by hand, and sometimes to do harm. Each of
// these gives what can be used of a value, or undefined.

const MOST_NAMES = 20
const LONGEST_OF_MANY = 100
const LARGEST_NUMBER = 1e9

const REFERENCES = new Map([
  ...[['amp', '&'] as const, ['quot', '"'] as const, ['apos', "'"] as const],
  ...[['lt', '<'] as const, ['gt', '>'] as const, ['nbsp', ' '] as const],
])

/** Controls, and marks that turn the direction of what stands around a name. */
const UNSEEN = /[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu

/** A text, or the name of the object that stands in its place. */
export function textOf(value: unknown, longest = LONGEST_NAME): string | undefined {
  const [first] = [value].flat()
  const text = isRecord(first) ? first.name : first
  if (typeof text !== 'string') return undefined
  // Many programs that write pages escape these texts as if they were a part of the page.
  const plain = cutText(text, longest * 2)
    .replace(/<[^<>]{0,500}>/g, ' ')
    .replace(/&(?:#(\d{1,6})|([a-z]{2,4}));/gi, (reference, code, name) =>
      code ? String.fromCodePoint(code) : (REFERENCES.get(name.toLowerCase()) ?? reference),
    )
  const seen = plain.toWellFormed().replace(UNSEEN, ' ')
  return cutText(collapseWhitespace(seen), longest) || undefined
}

export function textsOf(value: unknown): string[] | undefined {
  const texts = [value]
    .flat()
    .slice(0, MOST_NAMES)
    .flatMap((one) => textOf(one, LONGEST_OF_MANY) ?? [])
  return texts.length > 0 ? [...new Set(texts)] : undefined
}

export function countOf(value: unknown): number | undefined {
  const count = Number.parseInt(String([value].flat()[0]), 10)
  return count > 0 && count < LARGEST_NUMBER ? count : undefined
}

/** A day, a moment or a year: whatever else stands there tells nobody when. */
export function dateOf(value: unknown): string | undefined {
  const text = textOf(value, 40)?.replace(/^([\d-]{10}) (?=\d)/, '$1T')
  return text && /^\d{4}(?:-\d{2}){0,2}(?:$|T)/.test(text) ? text : undefined
}

export function minutesOf(value: unknown): number | undefined {
  const length = secondsIn(textOf(value) ?? null)
  return length && length < LARGEST_NUMBER ? Math.max(1, Math.round(length / 60)) : undefined
}

export function addressOf(value: unknown, base: string): string | undefined {
  const [first] = [value].flat()
  const text = isRecord(first) ? (first.url ?? first.contentUrl) : first
  if (typeof text !== 'string' || !URL.canParse(text, base)) return undefined
  const { protocol, href } = new URL(text, base)
  return /^https?:$/.test(protocol) && href.length <= LONGEST_ADDRESS ? href : undefined
}

export type Price = { amount: number; currency: string }

/** What it costs, and whether it can be had. */
export function offerOf({ offers, hasVariant }: DataObject) {
  const variants = [hasVariant].flat().filter(isRecord)
  const all = [offers, ...variants.map((variant) => variant.offers)].flat().filter(isRecord)
  const offer = all.find((one) => priceOf(one)) ?? all[0] ?? {}
  return {
    price: priceOf(offer),
    merchant: textOf(offer.seller),
    availability: productAvailabilityFrom(offer.availability) ?? undefined,
  }
}

function priceOf(offer: DataObject): Price | undefined {
  const [specified] = [offer.priceSpecification].flat()
  const { price, lowPrice, priceCurrency } = { ...(isRecord(specified) && specified), ...offer }
  const amount = amountOf(price ?? lowPrice)
  const currency = String(priceCurrency).toUpperCase()
  return amount !== null && /^[A-Z]{3}$/.test(currency) ? { amount, currency } : undefined
}

/** From 12.5, "12.50", and what isn't meant to stand there: "1,299.00" or "1.299,00". */
function amountOf(value: unknown): number | null {
  const text = String(value).trim()
  const [, whole = '', rest = '0'] = /^(\d[\d.,]{0,20}?)(?:[.,](\d{1,2}))?$/.exec(text) ?? []
  const isPlain = /^\d+(?:\.\d+)?$/.test(text)
  const amount = Number(isPlain ? text : whole && `${whole.replace(/\D/g, '')}.${rest}`)
  return text !== '' && (isPlain || whole !== '') && amount < LARGEST_NUMBER ? amount : null
}
