import { api } from '@fendles/app/base/api/api'
import type { Whereabouts } from '@fendles/client/reads/things/thingsOnNote'
import { POINT_ID } from '@fendles/core/wire/placeSearch'

const TIMEOUT_MS = 2000

/**
 * A place's address, or null if it only names the nearest town. That is the address of places that were located by a
 * town, and it becomes wrong when they move.
 */
export async function streetOf({
  lat,
  lng,
  formattedAddress,
}: Whereabouts): Promise<string | null> {
  if (formattedAddress === null || lat === null || lng === null) return formattedAddress
  const q = `${lat.toFixed(6)}, ${lng.toFixed(6)}`
  // Keeps the address if the server doesn't answer.
  const answer = await api.searchPlaces({ q }, AbortSignal.timeout(TIMEOUT_MS)).catch(() => null)
  const point = answer?.results.find(({ googlePlaceId }) => googlePlaceId.startsWith(POINT_ID))
  return point?.formattedAddress === formattedAddress ? null : formattedAddress
}
