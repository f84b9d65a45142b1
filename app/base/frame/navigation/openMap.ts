import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import type { Href } from 'expo-router'
import { openPage } from './openPage'

type Wanted = {
  /** The place in the centre of the map. */
  placeId?: ThingId
  fendleId?: FendleId
  asList?: boolean
}

/** Opens the map above the current page, not in the Map tab. */
export function openMap(wanted: Wanted = {}): void {
  openPage(mapAddress(wanted))
}

export function mapAddress({ placeId, fendleId, asList = false }: Wanted): Href {
  const params = {
    ...(placeId && { place: placeId }),
    ...(fendleId && { fendle: fendleId }),
    ...(asList && { as: 'list' }),
  }
  return { pathname: '/library/places', params }
}
