import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { PlaceSearchResult } from '@fendles/core/wire/placeSearch'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { liveThingsOfKindSql } from '../things/thingsOfKind'

type SavedPlace = { thingId: ThingId; googlePlaceId: string | null }

/** The places among these search results that the person has already saved, oldest first. */
export function savedPlacesFoundRead(found: readonly PlaceSearchResult[]): Read<SavedPlace> {
  const placeIds = JSON.stringify(found.map(({ googlePlaceId }) => googlePlaceId))
  const thingIds = JSON.stringify(found.map(({ existingEntityId }) => existingEntityId))
  return makeRead(
    Sql`SELECT id AS thingId, google_place_id AS googlePlaceId FROM entities
    WHERE ${liveThingsOfKindSql('place')}
      AND (google_place_id IN ${JSON_LIST_SQL} OR id IN ${JSON_LIST_SQL})
    ORDER BY created_at, id`,
    [placeIds, thingIds],
  )
}
