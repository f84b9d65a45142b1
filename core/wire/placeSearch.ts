import { z } from 'zod'
import { PLACE_SEARCH_MIN_QUERY_LENGTH } from '../ids/limits'
import { positionQuery } from './position'

export const placeSearchQuerySchema = z
  .object({
    q: z.string().trim().min(PLACE_SEARCH_MIN_QUERY_LENGTH).max(120),
    lat: positionQuery.lat.optional(),
    lng: positionQuery.lng.optional(),
  })
  .refine(
    ({ lat, lng }) => (lat === undefined) === (lng === undefined),
    'lat and lng must be provided together',
  )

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
