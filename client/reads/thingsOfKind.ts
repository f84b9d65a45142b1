import type { ThingId } from '@fendles/core/ids/recordId'
import { quoteText } from '@fendles/core/schema/quoteIdent'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { makeRead, type Read } from './makeRead'
import type { ThingRow } from './savedThings'

const KEPT_THING_SQL = keptThingSql('entities', 'sqlite')

/**
 * Events of an outside calendar are shown there, not among the saved things. A series is one of these,
 * whatever became of its single dates.
 */
const OWN_EVENT_SQL = `NOT entities.hidden_in_fendles AND entities.occurrence_of IS NULL
  AND NOT EXISTS (SELECT 1 FROM synced_records event_record
  WHERE event_record.local_id = entities.id
    AND event_record.local_table = 'entities' AND event_record.origin = 'provider'
    AND event_record.deleted_at IS NULL)`

/** A condition on `entities`: of each kind with a list, the things that this list shows. */
export const LISTED_THING_SQL = `entities.deleted_at IS NULL AND ${KEPT_THING_SQL}
  AND (entities.kind <> 'event' OR (${OWN_EVENT_SQL}))`

/** A condition on `entities`: the things that the list of this kind shows. */
export function liveThingsOfKindSql(kind: ThingKind): string {
  return [
    `entities.deleted_at IS NULL AND entities.kind = ${quoteText(kind)}`,
    ...(kind === 'task' ? [] : [KEPT_THING_SQL]),
    ...(kind === 'event' ? [OWN_EVENT_SQL] : []),
  ].join(' AND ')
}

/** A condition on `entities`: the places that have a pin on the map. */
export const PLACE_PIN_POPULATION = `${liveThingsOfKindSql('place')}
  AND entities.lat IS NOT NULL AND entities.lng IS NOT NULL`

/** What `parseThingRow` reads of `entities`. */
export const THING_VALUES: Record<keyof ThingRow, string> = {
  thingId: 'entities.id',
  name: 'entities.name',
  kind: 'entities.kind',
  nameStatus: 'entities.name_status',
  createdBy: 'entities.created_by',
  state: 'entities.state',
  stateAt: 'entities.state_at',
  attributes: 'entities.attributes',
  attributeMeta: 'entities.attribute_meta',
  startsAt: 'entities.starts_at',
  endsAt: 'entities.ends_at',
  allDay: 'entities.all_day',
  timezone: 'entities.timezone',
  venueEntityId: 'entities.venue_entity_id',
  createdAt: 'entities.created_at',
  updatedAt: 'entities.updated_at',
}

export const THING_COLUMNS_SQL = Object.entries(THING_VALUES)
  .map(([name, value]) => `${value} AS ${name}`)
  .join(', ')

export function kindThingsRead(kind: ThingKind): Read<ThingRow> {
  return makeRead(
    `SELECT ${THING_COLUMNS_SQL} FROM entities WHERE ${liveThingsOfKindSql(kind)}
    ORDER BY entities.created_at DESC, entities.id DESC`,
  )
}

const LISTED_COLUMNS_SQL = `entities.id AS thingId, entities.name, entities.kind,
  entities.state, entities.state_at AS stateAt, entities.lat, entities.lng,
  entities.google_place_id AS googlePlaceId, entities.formatted_address AS formattedAddress,
  entities.attributes, entities.created_at AS createdAt`

export type ListedThing = {
  thingId: ThingId
  name: string
  kind: string
  state: string | null
  stateAt: string | null
  lat: number | null
  lng: number | null
  googlePlaceId: string | null
  formattedAddress: string | null
  attributes: string
  createdAt: string
}

export type ThingSort = 'recentlyAdded' | 'nameAsc' | 'lastState'

/** Whoever sorts by state does it on the rows, which come newest first. */
export function thingsByKindRead(
  kind: ThingKind,
  sort: ThingSort = 'recentlyAdded',
): Read<ListedThing> {
  const byName = 'entities.name COLLATE NOCASE ASC'
  const order = sort === 'nameAsc' ? byName : `entities.created_at DESC, ${byName}`
  return makeRead(
    `SELECT ${LISTED_COLUMNS_SQL} FROM entities WHERE ${liveThingsOfKindSql(kind)} ORDER BY ${order}`,
  )
}

export type RootFendleRow = {
  thingId: ThingId
  rootId: string
  sortOrder: number
  rootName: string
}

/**
 * The top-level fendles of each thing of a kind: those it is filed under, or else the one under
 * which most of its notes are.
 */
export function fendleRootIdsForKindRead(kind: ThingKind): Read<RootFendleRow> {
  return makeRead(`WITH RECURSIVE tree(rootId, id) AS (
      SELECT id, id FROM categories WHERE parent_id IS NULL AND deleted_at IS NULL
      UNION ALL SELECT tree.rootId, child.id
      FROM categories child JOIN tree ON child.parent_id = tree.id WHERE child.deleted_at IS NULL),
    things(id) AS MATERIALIZED (SELECT entities.id FROM entities WHERE ${liveThingsOfKindSql(kind)}),
    direct(thingId, rootId) AS MATERIALIZED (SELECT DISTINCT things.id, tree.rootId FROM things
      JOIN entity_categories ec ON ec.entity_id = things.id AND ec.deleted_at IS NULL
      JOIN tree ON tree.id = ec.category_id),
    vote_counts(thingId, rootId, n) AS MATERIALIZED (SELECT things.id, tree.rootId, COUNT(*)
      FROM things
      JOIN item_entities ie ON ie.entity_id = things.id AND ie.deleted_at IS NULL
      JOIN items ON items.id = ie.item_id
        AND items.deleted_at IS NULL AND items.status <> 'archived'
      JOIN item_categories ic ON ic.item_id = items.id AND ic.deleted_at IS NULL
      JOIN tree ON tree.id = ic.category_id
      GROUP BY things.id, tree.rootId),
    totals(thingId, n) AS (SELECT thingId, SUM(n) FROM vote_counts GROUP BY thingId),
    chosen(thingId, rootId) AS (SELECT thingId, rootId FROM direct
      UNION SELECT vote_counts.thingId, vote_counts.rootId
      FROM vote_counts JOIN totals ON totals.thingId = vote_counts.thingId
      WHERE vote_counts.n * 2 > totals.n
        AND vote_counts.thingId NOT IN (SELECT thingId FROM direct))
    SELECT chosen.thingId, chosen.rootId, root.sort_order AS sortOrder, root.name AS rootName
    FROM chosen JOIN categories root ON root.id = chosen.rootId
    ORDER BY sortOrder ASC, rootName COLLATE NOCASE ASC, chosen.rootId ASC`)
}
