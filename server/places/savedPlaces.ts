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
  /** The town or the like that it is. */
  placeId: string | null
}

const MAX_FOUND = 10
/** What is no longer kept is left out of them, which takes longer than finding them. */
const MAX_CHECKED = 50

/** A person's places that have a position. */
export function savedPlaces(db: Database, account: AccountId) {
  const all = db
    .prepare(Sql`SELECT id, name, formatted_address AS address, lat, lng,
        google_place_id AS placeId
      FROM entities WHERE account = ? AND kind = 'place' AND deleted_at IS NULL
        AND lat IS NOT NULL AND lng IS NOT NULL
      ORDER BY created_at, id`)
    .all(account) as SavedPlace[]

  function kept(places: readonly SavedPlace[]): SavedPlace[] {
    const ids = places.map(({ id }) => id)
    const keptIds = keptThings({ db, account }, ids)
    return places.filter(({ id }) => keptIds.has(id))
  }

  return {
    /** Those whose name or address has these words, the nearest first. */
    find(words: string, near: Coordinates | null): SavedPlace[] {
      const wanted = ` ${placeKey(words)}`
      if (wanted === ' ') return []
      const distance = (place: Coordinates) => (near ? haversineMeters(near, place) : 0)
      const matching = all
        .filter(({ name, address }) => {
          const texts = [placeKey(name), placeKey(address ?? '')]
          return texts.some((text) => ` ${text}`.includes(wanted))
        })
        .sort((a, b) => distance(a) - distance(b))
      return kept(matching.slice(0, MAX_CHECKED)).slice(0, MAX_FOUND)
    },

    /** The places that stand for some of these already, by the ids of those. */
    standingFor(placeIds: readonly string[]): Map<string | null, ThingId> {
      const same = all.filter(({ placeId }) => placeId !== null && placeIds.includes(placeId))
      // Of several the oldest counts, as where one is saved.
      return new Map(
        kept(same)
          .toReversed()
          .map(({ placeId, id }) => [placeId, id]),
      )
    },
  }
}
