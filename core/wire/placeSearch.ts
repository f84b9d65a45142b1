import { z } from 'zod'
import { PLACE_SEARCH_MIN_QUERY_LENGTH } from '../limits/limits'
import { positionQuery } from './position'

export const PLACE_SEARCH_MAX_QUERY_LENGTH = 120

export const placeSearchQuerySchema = z
  .object({
    q: z.string().trim().min(PLACE_SEARCH_MIN_QUERY_LENGTH).max(PLACE_SEARCH_MAX_QUERY_LENGTH),
    lat: positionQuery.lat.optional(),
    lng: positionQuery.lng.optional(),
  })
  .refine(
    ({ lat, lng }) => (lat === undefined) === (lng === undefined),
    'lat and lng must be provided together',
  )

export type PlaceSearchQuery = z.infer<typeof placeSearchQuerySchema>

// Ids of search results begin with where the result comes from:
export const TOWN_ID = 'town:'
export const POINT_ID = 'point:'
/** A saved place that has no `googlePlaceId` and isn't a town. */
export const SAVED_ID = 'saved:'
/** A result from the external place service. */
export const SERVICE_ID = 'service:'

/**
 * Whether another place may take only its coordinates and address from this result, not its id. Otherwise, a café would
 * become the town of Lisbon when somebody picks "Lisbon" as its location.
 */
export function givesOnlyPosition(googlePlaceId: string): boolean {
  return [TOWN_ID, POINT_ID, SAVED_ID].some((start) => googlePlaceId.startsWith(start))
}

const placeSearchResultSchema = z.object({
  googlePlaceId: z.string().min(1),
  name: z.string().min(1),
  formattedAddress: z.string().nullable(),
  lat: z.number(),
  lng: z.number(),
  existingEntityId: z.string().nullable(),
})

export type PlaceSearchResult = z.infer<typeof placeSearchResultSchema>

export const placeSearchResponseSchema = z.object({
  query: z.string(),
  results: z.array(placeSearchResultSchema),
  /** False if nothing was found and the place service couldn't be used. */
  available: z.boolean(),
  unavailableReason: z.literal('quota').optional(),
})

export type PlaceSearchResponse = z.infer<typeof placeSearchResponseSchema>
