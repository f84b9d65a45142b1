import { productAvailabilityFrom } from '@fendles/core/things/productAvailability'
import { cutText } from '@fendles/core/values/cutText'
import { decodeReferences } from '@fendles/core/values/decodeReferences'
import { isRecord } from '@fendles/core/values/recordOf'
import { MAX_ADDRESS_LENGTH, MAX_NAME_LENGTH } from '../links/linkReading'
import { removeInvisible } from '../links/removeInvisible'
import { resolveAddress } from '../links/resolveAddress'
import { type DataObject, secondsIn } from '../links/structuredData'

// Structured data on web pages is often written by hand and sometimes malicious. These functions return only the usable
// part of a value.

const MAX_NAMES = 20
const MAX_LISTED_NAME_LENGTH = 100
const MAX_NUMBER = 1e9

/** A text, or the name of an object. */
export function textOf(value: unknown, maxLength = MAX_NAME_LENGTH): string | undefined {
  const [first] = [value].flat()
  const text = isRecord(first) ? first.name : first
  // Years, ISBNs and titles such as "1984" may be numbers.
  if (typeof text !== 'string' && typeof text !== 'number') return undefined
  // Many websites escape these texts like HTML.
  const once = unescaped(cutText(String(text), maxLength * 2))
  // Some escape them twice.
  return cutText(removeInvisible(unescaped(once)), maxLength) || undefined
}

function unescaped(text: string): string {
  return decodeReferences(text.replace(/<[a-z!/][^<>]{0,500}>/gi, ' '))
}

export function textsOf(value: unknown): string[] | undefined {
  const texts = [value]
    .flat()
    .slice(0, MAX_NAMES)
    .flatMap((one) => textOf(one, MAX_LISTED_NAME_LENGTH) ?? [])
  return texts.length > 0 ? [...new Set(texts)] : undefined
}

export function countOf(value: unknown): number | undefined {
  const count = Number.parseInt(String([value].flat()[0]), 10)
  return count > 0 && count < MAX_NUMBER ? count : undefined
}

/** Accepts dates such as "2026", "2026-03" or "2026-03-01 12:00". */
export function dateOf(value: unknown): string | undefined {
  const text = textOf(value, 40)?.replace(/^([\d-]{10}) (?=\d)/, '$1T')
  return text && /^\d{4}(?:-\d{2}){0,2}(?:$|T)/.test(text) ? text : undefined
}

export function minutesOf(value: unknown): number | undefined {
  const length = secondsIn(textOf(value) ?? null)
  return length && length < MAX_NUMBER ? Math.max(1, Math.round(length / 60)) : undefined
}

export function addressOf(value: unknown, base: string): string | undefined {
  const [first] = [value].flat()
  const text = isRecord(first) ? (first.url ?? first.contentUrl) : first
  const address = typeof text === 'string' ? resolveAddress(text, base) : null
  return address !== null && address.length <= MAX_ADDRESS_LENGTH ? address : undefined
}

export type Price = { amount: number; currency: string }

export function offerOf({ offers, hasVariant }: DataObject) {
  const variants = [hasVariant].flat().filter(isRecord)
  const all = [offers, ...variants.map((variant) => variant.offers)].flat().filter(isRecord)
  const offer = all.find((one) => priceOf(one)) ?? all[0] ?? {}
  return {
    price: priceOf(offer),
    merchant: textOf(offer.seller),
    availability: productAvailabilityFrom(textOf(offer.availability)) ?? undefined,
  }
}

function priceOf(offer: DataObject): Price | undefined {
  const [specified] = [offer.priceSpecification].flat()
  const { price, lowPrice, priceCurrency } = { ...(isRecord(specified) && specified), ...offer }
  const amount = amountOf(textOf(price ?? lowPrice))
  const currency = textOf(priceCurrency)?.toUpperCase() ?? ''
  return amount !== null && /^[A-Z]{3}$/.test(currency) ? { amount, currency } : undefined
}

/** Reads 12.5 and "12.50", but also invalid values such as "1,299.00", "1.299,00" or "€ 1 299". */
function amountOf(value = ''): number | null {
  const [first = ''] = value.split(/(?<=\d)\s*\p{Sc}/u)
  const text = first.replace(/[\s'’\p{Sc}]|\b[A-Z]{3}\b/gu, '')
  const [, whole = '', rest = '0'] = /^(\d[\d.,]{0,20}?)(?:[.,](\d{1,2}))?$/.exec(text) ?? []
  const isPlain = /^\d+(?:\.\d+)?$/.test(text)
  const amount = Number(isPlain ? text : whole && `${whole.replace(/\D/g, '')}.${rest}`)
  return text !== '' && (isPlain || whole !== '') && amount < MAX_NUMBER ? amount : null
}
