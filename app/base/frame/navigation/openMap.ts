import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import type { Href } from 'expo-router'
import { openPage } from './openPage'

type Wanted = {
  /** Stands in the middle. */
  placeId?: ThingId
  /** Narrows the map to what is on this fendle. */
  fendleId?: FendleId
  /** Shows the places in words at first. */
  asList?: boolean
}

/** Opens the map over this page, with the way back. The tab keeps what it shows. */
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
