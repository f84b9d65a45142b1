import { quoteText } from '@fendles/core/schema/quoteIdent'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { ThingRow } from './savedThings'

const KEPT_THING_SQL = keptThingSql('entities', 'sqlite')

/**
 * What only an outside calendar brought is shown there: thousands of old dates would bury the saved
 * things. A series is one of these, whatever became of its single dates.
 */
const OWN_EVENT_SQL = `NOT entities.hidden_in_fendles AND entities.occurrence_of IS NULL
  AND (entities.state IS NOT NULL
    OR NOT EXISTS (SELECT 1 FROM synced_records event_record
      WHERE event_record.local_id = entities.id
        AND event_record.local_table = 'entities' AND event_record.origin = 'provider'
        AND event_record.deleted_at IS NULL)
    OR EXISTS (SELECT 1 FROM item_entities event_note
      JOIN items i ON i.id = event_note.item_id AND i.deleted_at IS NULL
      WHERE event_note.entity_id = entities.id AND event_note.deleted_at IS NULL)
    OR EXISTS (SELECT 1 FROM entity_categories event_filing
      WHERE event_filing.entity_id = entities.id AND event_filing.deleted_at IS NULL))`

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
