import { type EventTimes, NO_EVENT_COLUMNS } from '@fendles/core/dates/eventTimes'
import { type AttributeMeta, parseAttributeMeta } from '@fendles/core/things/attributeMeta'
import { parseObjectAttributes, type ThingAttributes } from '@fendles/core/things/thingAttributes'
import { entityKindSchema, type ThingKind } from '@fendles/core/things/thingKinds'
import { projectObjectState } from '@fendles/core/things/thingStates'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { type LibraryEntry, libraryJson } from './libraryEntries'

/** A saved thing as a read gives it. */
export type ThingRow = {
  entityId: string
  name: string
  kind: string
  nameStatus: string
  createdBy: string
  state: string | null
  stateAt: string | null
  attributes: string
  attributeMeta: string
  startsAt: string | null
  endsAt: string | null
  allDay: number
  timezone: string | null
  venueEntityId: string | null
  createdAt: string
  updatedAt: string
}

/** A saved thing as lists and pages work with it. */
export type SavedThing = {
  entityId: string
  name: string
  kind: ThingKind
  nameStatus: string
  createdBy: string
  state: string | null
  stateAt: string | null
  attributes: ThingAttributes[ThingKind]
  attributeMeta: AttributeMeta
  /** Empty for everything but events. */
  event: EventTimes & { venueEntityId: string | null }
  createdAt: string
  updatedAt: string
  /** The top-level fendles that it is under. */
  fendleRootIds: string[]
}

/** Kinds that only a newer build knows show as other things. */
const kindSchema = entityKindSchema.catch('other')

export function parseObjectRow(row: ThingRow, fendleRootIds: readonly string[] = []): SavedThing {
  const { entityId, name, nameStatus, createdBy, createdAt, updatedAt } = row
  const kind = kindSchema.parse(row.kind)
  return {
    entityId,
    name,
    kind,
    nameStatus,
    createdBy,
    ...projectObjectState(kind, row.state, row.stateAt),
    attributes: parseObjectAttributes(kind, libraryJson(row.attributes)),
    attributeMeta: parseAttributeMeta(libraryJson(row.attributeMeta)),
    event: kind === 'event' ? eventColumnsOf(row) : NO_EVENT_COLUMNS,
    createdAt,
    updatedAt,
    fendleRootIds: [...fendleRootIds],
  }
}

function eventColumnsOf({ startsAt, endsAt, allDay, timezone, venueEntityId }: ThingRow) {
  return { startsAt, endsAt, allDay: allDay === 1, timezone, venueEntityId }
}

export function rawObjectFromEntry(entry: LibraryEntry): ThingRow {
  return {
    entityId: entry.id,
    name: entry.name,
    kind: entry.kind,
    nameStatus: entry.name_status,
    createdBy: entry.created_by,
    state: entry.state,
    stateAt: entry.state_at,
    attributes: entry.attributes,
    attributeMeta: entry.attribute_meta,
    startsAt: entry.starts_at,
    endsAt: entry.ends_at,
    allDay: entry.all_day,
    timezone: entry.timezone,
    venueEntityId: entry.venue_entity_id,
    createdAt: entry.created_at,
    updatedAt: entry.updated_at,
  }
}

/** The newest first. Events that came from an outside calendar aren't saved things. */
export function kindObjectRows(
  entries: readonly LibraryEntry[],
  kind: ThingKind,
  fendleRootIds: ReadonlyMap<string, readonly string[]>,
): SavedThing[] {
  return entries
    .filter((entry) => entry.kind === kind)
    .filter(({ link_origin }) => kind !== 'event' || link_origin !== 'provider')
    .sort((a, b) => compareTexts(b.created_at, a.created_at) || compareTexts(b.id, a.id))
    .map((entry) => parseObjectRow(rawObjectFromEntry(entry), fendleRootIds.get(entry.id)))
}
