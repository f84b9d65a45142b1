import type { AccountId } from '@fendles/core/ids/recordId'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { paths } from '@fendles/core/wire/paths'
import {
  type PlaceSearchResponse,
  type PlaceSearchResult,
  POINT_ID,
  placeSearchQuerySchema,
  SAVED_ID,
  TOWN_ID,
} from '@fendles/core/wire/placeSearch'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { coordinatesIn } from './coordinates'
import { type PlaceHit, PlaceServiceError } from './placeService'
import { savedPlaces } from './savedPlaces'
import { findTowns, nearestTown } from './towns'

type Found = Pick<PlaceSearchResponse, 'available' | 'unavailableReason'> & { hits: PlaceHit[] }

export function placeSearchRoute({ db, placeService }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  type Search = { account: AccountId; terms: string; near: Coordinates | null }

  /** Searches beyond the person's saved places. */
  async function findOthers(search: Search, stopped: AbortSignal): Promise<Found> {
    const { account, terms, near } = search
    const point = coordinatesIn(terms)
    if (point) return { hits: [await pointHit(account, point)], available: true }
    // Without the permission for AI, the server doesn't ask any other services either.
    const service = isAiAllowed(db, account) ? placeService : null
    try {
      const hits = service ? await service(terms, near, stopped) : []
      if (hits.length > 0) return { hits, available: true }
      // Without a place service, only towns can be found. If no town matches, `available: false`
      // keeps the app from answering “Try a different spelling”.
      return { hits: await findTowns(account, terms, near), available: service !== null }
    } catch (error) {
      if (!(error instanceof PlaceServiceError)) throw error
      const hits = await findTowns(account, terms, near)
      if (hits.length === 0 && !error.isQuotaUsedUp) throw error
      return {
        hits,
        available: false,
        unavailableReason: error.isQuotaUsedUp ? 'quota' : undefined,
      }
    }
  }

  routes.get(paths.search.places, async (c) => {
    const { q, lat, lng } = placeSearchQuerySchema.parse(c.req.query())
    const near = lat === undefined || lng === undefined ? null : { lat, lng }
    const account = c.get('userId')
    const stopped = c.req.raw.signal
    try {
      const { hits, available, unavailableReason } = await findOthers(
        { account, terms: q, near },
        stopped,
      )
      const saved = savedPlaces(db, account)
      const savedMatches = saved.find(q, near)
      const others = hits.filter(({ id }) => !savedMatches.some(({ placeId }) => placeId === id))
      const savedIds = saved.findByPlaceIds(others.map(({ id }) => id))
      const results = [
        ...savedMatches.map((place) =>
          resultOf(
            { ...place, id: place.placeId ?? (place.isTown ? TOWN_ID : SAVED_ID) + place.id },
            place.id,
          ),
        ),
        ...others.map((hit) => resultOf(hit, savedIds.get(hit.id) ?? null)),
      ]
      const answer: PlaceSearchResponse =
        results.length > 0
          ? { query: q, results, available: true }
          : { query: q, results, available, unavailableReason }
      return c.json(answer)
    } catch (error) {
      // The device has closed the connection.
      if (stopped.aborted) return c.body(null)
      if (error instanceof PlaceServiceError) return c.json({ error: 'no_answer' }, 502)
      throw error
    }
  })
  return routes
}

function resultOf(
  { id, name, address, lat, lng }: PlaceHit,
  existingEntityId: string | null,
): PlaceSearchResult {
  return { googlePlaceId: id, name, formattedAddress: address, lat, lng, existingEntityId }
}

/** Shows the nearest town, so that people can check the coordinates. */
async function pointHit(account: AccountId, { lat, lng }: Coordinates): Promise<PlaceHit> {
  const town = await nearestTown(account, { lat, lng })
  const name = `${lat}, ${lng}`
  return { id: `${POINT_ID}${lat},${lng}`, name, address: town?.address ?? null, lat, lng }
}
