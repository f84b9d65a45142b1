import type { AccountId, ThingId } from '@fendles/core/ids/recordId'
import { haversineMeters } from '@fendles/core/places/distance'
import type { Coordinates } from '@fendles/core/places/mapRegion'
import { Sql } from '@fendles/core/schema/sql'
import type { Database } from '../storage/database'
import { keptThings } from '../things/keptThings'
import { placeKey } from './placeKey'

type SavedPlace = Coordinates & {
  id: ThingId
  name: string
  address: string | null
  /** The id of the town or other search result that the place was made from. */
  placeId: string | null
  isTown: number
}

const MAX_FOUND = 10
/** Only this many matches are checked with `keptThings`, because it is slow. */
const MAX_CHECKED = 50

export function savedPlaces(db: Database, account: AccountId) {
  const all = db
    .prepare(Sql`SELECT id, name, formatted_address AS address, lat, lng,
        google_place_id AS placeId, attributes ->> '$.subtype' IS 'town' AS isTown
      FROM entities WHERE account = ? AND kind = 'place' AND deleted_at IS NULL
        AND lat IS NOT NULL AND lng IS NOT NULL
      ORDER BY created_at, id`)
    .all(account) as SavedPlace[]

  function filterKept(places: readonly SavedPlace[]): SavedPlace[] {
    const ids = places.map(({ id }) => id)
    const keptIds = keptThings({ db, account }, ids)
    return places.filter(({ id }) => keptIds.has(id))
  }

  return {
    find(terms: string, near: Coordinates | null): SavedPlace[] {
      const wanted = ` ${placeKey(terms)}`
      if (wanted === ' ') return []
      const distance = (place: Coordinates) => (near ? haversineMeters(near, place) : 0)
      const matching = all
        .filter(({ name, address }) => {
          const texts = [placeKey(name), placeKey(address ?? '')]
          return texts.some((text) => ` ${text}`.includes(wanted))
        })
        .sort((a, b) => distance(a) - distance(b))
      return filterKept(matching.slice(0, MAX_CHECKED)).slice(0, MAX_FOUND)
    },

    findByPlaceIds(placeIds: readonly string[]): Map<string | null, ThingId> {
      const same = all.filter(({ placeId }) => placeId !== null && placeIds.includes(placeId))
      // If several places have the same `placeId`, use the oldest. Reversed, because later entries
      // of a Map replace earlier ones.
      return new Map(
        filterKept(same)
          .toReversed()
          .map(({ placeId, id }) => [placeId, id]),
      )
    },
  }
}
