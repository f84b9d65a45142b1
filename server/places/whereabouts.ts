import { haversineMeters } from '@fendles/core/places/distance'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import type { things } from '@fendles/core/schema/things'
import { placeKey } from './placeKey'

export type Whereabouts = {
  googlePlaceId?: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}

type Place = Pick<StoredRow<typeof things>, 'lat' | 'lng' | 'formatted_address' | 'google_place_id'>

const SAME_HOUSE_METERS = 100
/**
 * Places with the same name are always different if they are further apart than this. Closer ones
 * can be one place, because some web pages give the centre of a village, not the exact location.
 */
const ELSEWHERE_METERS = 1000

/** Whether two places with the same name are in different locations, such as two cafés of a chain. */
export function isElsewhere(here: Whereabouts, there: Whereabouts): boolean {
  const apart = haversineMeters(pointOf(here), pointOf(there))
  if (apart < SAME_HOUSE_METERS) return false
  if (apart > ELSEWHERE_METERS) return true
  const [address, other] = [here.formattedAddress, there.formattedAddress]
  return Boolean(address && other) && !isWithin(address, other) && !isWithin(other, address)
}

function pointOf({ lat, lng }: Whereabouts): Coordinates | null {
  return lat === null || lng === null ? null : { lat, lng }
}

/** Whether `other` has the street and town of `address`. Postcodes and countries may be missing. */
function isWithin(address: string | null, other: string | null): boolean {
  const [street = '', town = ''] = (address ?? '').split(',')
  const words = wordsOf(`${street} ${town.replace(/\d/g, '')}`)
  const others = new Set(wordsOf(other ?? ''))
  return words.every((word) => others.has(word))
}

const wordsOf = (text: string) => placeKey(text).split(' ').filter(Boolean)

export function whereaboutsOfPlace({ lat, lng, formatted_address }: Place): Whereabouts {
  return { lat, lng, formattedAddress: formatted_address }
}

/**
 * Only fills empty fields, because the person may have corrected the others. Returns no changes if `found` is somewhere
 * else.
 */
export function missingWhereabouts(place: Place, found: Whereabouts): RowChanges<typeof things> {
  if (isElsewhere(whereaboutsOfPlace(place), found)) return {}
  const { googlePlaceId = null, lat, lng, formattedAddress } = found
  return {
    ...(place.lat === null && lat !== null && { lat, lng }),
    ...(place.google_place_id === null && googlePlaceId && { google_place_id: googlePlaceId }),
    ...(place.formatted_address === null &&
      formattedAddress && { formatted_address: formattedAddress }),
  }
}
