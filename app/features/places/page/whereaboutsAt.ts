import type { Whereabouts } from '@fendles/client/reads/things/thingsOnNote'
import {
  givesOnlyPosition,
  type PlaceSearchResult,
  SAVED_ID,
  TOWN_ID,
} from '@fendles/core/wire/placeSearch'

/** The location of a place after the person has chosen a search result for it. */
export function whereaboutsAt(hit: PlaceSearchResult, before: Whereabouts): Whereabouts {
  const { googlePlaceId, lat, lng, formattedAddress } = hit
  const isOtherTown = [googlePlaceId, before.googlePlaceId].every((id) => id?.startsWith(TOWN_ID))
  if (isOtherTown || !givesOnlyPosition(googlePlaceId)) {
    return { googlePlaceId, lat, lng, formattedAddress }
  }
  // A town or a pair of coordinates has no street, so the place keeps its own. A saved place gives its street too.
  const street = googlePlaceId.startsWith(SAVED_ID) ? null : before.formattedAddress
  return { ...before, lat, lng, formattedAddress: street || formattedAddress }
}
