import { PLACE_SEARCH_MIN_QUERY_LENGTH } from '@fendles/core/limits/limits'
import { haversineMeters } from '@fendles/core/places/distance'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import type { PlaceSearchResponse } from '@fendles/core/wire/placeSearch'

/** Whether to search around the visible part of the map or around the person. */
export type SearchBias = 'area' | 'person'

type PlaceSearchState =
  'idle' | 'offline' | 'searching' | 'error' | 'unavailable' | 'no-results' | 'results'

export const PLACE_SEARCH_COPY: Record<PlaceSearchState, string | null> = {
  idle: `Type at least ${PLACE_SEARCH_MIN_QUERY_LENGTH} letters to look up a place.`,
  offline: 'You’re offline, so we can’t look places up. Saved places still work.',
  searching: 'Looking…',
  error: 'Couldn’t reach the place lookup. Try again in a moment.',
  unavailable: 'Place lookup is not configured on this server.',
  'no-results': 'No places matched that. Try a different spelling, or add the street.',
  results: null,
}

export function canSearchPlaces(query: string, isOnline: boolean): boolean {
  return isOnline && query.trim().length >= PLACE_SEARCH_MIN_QUERY_LENGTH
}

type Search = {
  query: string
  isOnline: boolean
  /** New results may still arrive. */
  isLooking: boolean
  isError: boolean
  /** The last results, which may be for an earlier text. */
  answer: Pick<PlaceSearchResponse, 'available' | 'results'> | undefined
}

/** Earlier results stay visible during the next search. */
export function placeSearchState(search: Search): PlaceSearchState {
  const { query, isOnline, isLooking, isError, answer } = search
  if (!isOnline) return 'offline'
  if (!canSearchPlaces(query, isOnline)) return 'idle'
  if (answer?.available && answer.results.length > 0) return 'results'
  if (isLooking) return 'searching'
  if (isError) return 'error'
  if (!answer) return 'searching'
  return answer.available ? 'no-results' : 'unavailable'
}

type Whereabouts = { person: Coordinates | null; mapCentre: Coordinates | null }

/** People can also search around the map's centre if it is more than this many metres from them. */
const AREA_SEARCH_MIN_DISTANCE = 2000

export function offersAreaSearch({ person, mapCentre }: Whereabouts): boolean {
  if (!mapCentre) return false
  return !person || haversineMeters(person, mapCentre) > AREA_SEARCH_MIN_DISTANCE
}

export function pointToSearchAround(
  bias: SearchBias,
  { person, mapCentre }: Whereabouts,
): Coordinates | null {
  return bias === 'area' ? (mapCentre ?? person) : person
}

export function biasLine(bias: SearchBias, isPositionKnown: boolean): string {
  if (bias === 'area') return 'Looking at this part of the map'
  return isPositionKnown ? 'Looking near you' : 'Looking anywhere'
}

export function otherBiasLabel(bias: SearchBias, isPositionKnown: boolean): string {
  if (bias === 'person') return 'Search this part of the map'
  return isPositionKnown ? 'Near you instead' : 'Search anywhere instead'
}
