import { detectSocialPlatform } from '@fendles/core/links/socialPlatforms'
import { parseWebAddress } from '@fendles/core/links/webAddress'
import { isUserOwnedPath } from '@fendles/core/things/attributeMeta'
import type { LookUpAgainAnswer, PriceResult } from '@fendles/core/wire/lookUpAgain'
import type { LinkReader } from '../links/linkReader'
import type { LinkFailure } from '../links/linkReading'
import type { Thing } from '../operations/thingOf'
import type { AccountRows } from '../storage/accountRows'
import { detailsOf, writeDetails } from './thingDetails'
import { thingOnPage } from './thingOnPage'

type SavePrice = (thing: Thing, now: string) => LookUpAgainAnswer

/** Reads the current price from the shop's page, and returns a function that saves it. */
export async function checkPrice(
  { rows, links }: { rows: AccountRows; links: LinkReader },
  thing: Thing,
  stopped: AbortSignal,
): Promise<SavePrice> {
  const { productUrl } = detailsOf(thing).attributes
  const link = typeof productUrl === 'string' ? productUrl : ''
  if (isPriceFromPerson(thing)) return () => answer('person_set')
  if (!parseWebAddress(link) || detectSocialPlatform(link)) return () => answer('no_page')

  const reading = await links.readLink({ account: rows.account, address: link }, stopped)
  if (!reading.ok) {
    const isGone = reading.failure === 'not_found'
    return () => (isGone ? answer('no_page') : answer('unreadable', { reason: reasonOf(reading) }))
  }
  const found = thingOnPage(reading.page, { link, zone: null })
  const { price, availability } = found?.kind === 'product' ? found.details : {}
  if (!price) return () => answer('no_price')
  return (current, now) => {
    // The person may have entered a price while the shop's page was being read.
    if (isPriceFromPerson(current)) return answer('person_set')
    // Clears the availability if the page no longer states it. Otherwise the old one would stay next to the new
    // price.
    const offer = { price, availability: availability ?? null }
    const { changed } = writeDetails({ rows, now }, current, offer)
    return answer('written', {
      priceChanged: changed.includes('price'),
      stockChanged: changed.includes('availability'),
    })
  }
}

function isPriceFromPerson(thing: Thing): boolean {
  const { attributeMeta } = detailsOf(thing)
  return ['price', 'price.amount'].some((path) => isUserOwnedPath(attributeMeta, path))
}

function answer(status: PriceResult['status'], more: Partial<PriceResult> = {}): LookUpAgainAnswer {
  const nothing = { priceChanged: false, stockChanged: false, reason: null }
  return { status: 'price_checked', price: { ...nothing, ...more, status } }
}

/** The app has messages for "timed_out" and "blocked". For all other reasons, it says that the page was empty. */
function reasonOf({ failure, reason }: LinkFailure): string {
  if (failure === 'timeout' || /^(?:network_error|http_5)/.test(reason)) return 'timed_out'
  return failure === 'login_required' ? 'blocked' : failure
}
