import { z } from 'zod'
import { PLACE_SEARCH_MIN_QUERY_LENGTH } from '../ids/limits'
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

// What the server finds has ids of its own. They begin with what it is:
export const TOWN_ID = 'town:'
export const POINT_ID = 'point:'
/** A place that the person saved without finding it here. */
export const SAVED_ID = 'saved:'
/** Found by the outside service of the server. */
export const SERVICE_ID = 'service:'

/**
 * Whether a place that is located by this one takes nothing but the position: a café in Lisbon isn't
 * Lisbon, and would have its street written over.
 */
export function givesOnlyPosition(googlePlaceId: string): boolean {
  return [TOWN_ID, POINT_ID, SAVED_ID].some((start) => googlePlaceId.startsWith(start))
}

export const placeSearchResultSchema = z.object({
  googlePlaceId: z.string().min(1),
  name: z.string().min(1),
  formattedAddress: z.string().nullable(),
  lat: z.number(),
  lng: z.number(),
  /** The saved place that stands for this one already. */
  existingEntityId: z.string().nullable(),
})

export type PlaceSearchResult = z.infer<typeof placeSearchResultSchema>

export const placeSearchResponseSchema = z.object({
  query: z.string(),
  results: z.array(placeSearchResultSchema),
  /** False when this server can't look up places. */
  available: z.boolean(),
  unavailableReason: z.literal('quota').optional(),
})

export type PlaceSearchResponse = z.infer<typeof placeSearchResponseSchema>
