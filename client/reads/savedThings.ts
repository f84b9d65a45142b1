import { type EventTimes, NO_EVENT_COLUMNS } from '@fendles/core/events/eventTimes'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { type AttributeMeta, parseAttributeMeta } from '@fendles/core/things/attributeMeta'
import { parseThingAttributes, type ThingAttributes } from '@fendles/core/things/thingAttributes'
import { type ThingKind, thingKindSchema } from '@fendles/core/things/thingKinds'
import { projectThingState } from '@fendles/core/things/thingStates'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { type LibraryEntry, libraryJson } from './libraryEntries'
import { makeRead, type Read } from './makeRead'

/** A saved thing as a read gives it. */
export type ThingRow = {
  thingId: ThingId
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
  venueEntityId: ThingId | null
  createdAt: string
  updatedAt: string
}

/** A saved thing as lists and pages work with it. */
export type SavedThing = {
  thingId: ThingId
  name: string
  kind: ThingKind
  nameStatus: string
  createdBy: string
  state: string | null
  stateAt: string | null
  attributes: ThingAttributes[ThingKind]
  attributeMeta: AttributeMeta
  /** Empty for everything but events. */
  event: EventTimes & { venueEntityId: ThingId | null }
  createdAt: string
  updatedAt: string
  /** The top-level fendles that it is under. */
  fendleRootIds: FendleId[]
}

/** Kinds that only a newer build knows show as other things. */
const kindSchema = thingKindSchema.catch('other')

export function parseThingRow(row: ThingRow, fendleRootIds: readonly FendleId[] = []): SavedThing {
  return { thingId: row.thingId, ...thingDetails(row), fendleRootIds: [...fendleRootIds] }
}

/** All that a thing says of itself. */
export type ThingDetails = Omit<SavedThing, 'thingId' | 'fendleRootIds'>

export function thingDetails(row: Omit<ThingRow, 'thingId'>): ThingDetails {
  const { name, nameStatus, createdBy, createdAt, updatedAt } = row
  const kind = kindSchema.parse(row.kind)
  return {
    name,
    kind,
    nameStatus,
    createdBy,
    ...projectThingState(kind, row.state, row.stateAt),
    attributes: parseThingAttributes(kind, libraryJson(row.attributes)),
    attributeMeta: parseAttributeMeta(libraryJson(row.attributeMeta)),
    event: kind === 'event' ? eventColumnsOf(row) : NO_EVENT_COLUMNS,
    createdAt,
    updatedAt,
  }
}

function eventColumnsOf(row: Omit<ThingRow, 'thingId'>) {
  const { startsAt, endsAt, allDay, timezone, venueEntityId } = row
  return { startsAt, endsAt, allDay: allDay === 1, timezone, venueEntityId }
}

function rawThingFromEntry(entry: LibraryEntry): ThingRow {
  return {
    thingId: entry.id,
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
export function kindThingRows(
  entries: readonly LibraryEntry[],
  kind: ThingKind,
  fendleRootIds: ReadonlyMap<string, readonly FendleId[]>,
): SavedThing[] {
  return entries
    .filter((entry) => entry.kind === kind)
    .filter(({ link_origin }) => kind !== 'event' || link_origin !== 'provider')
    .sort((a, b) => compareTexts(b.created_at, a.created_at) || compareTexts(b.id, a.id))
    .map((entry) => parseThingRow(rawThingFromEntry(entry), fendleRootIds.get(entry.id)))
}

export function thingNameRead(thingId: ThingId): Read<{ name: string }> {
  return makeRead('SELECT name FROM entities WHERE id = ? AND deleted_at IS NULL', [thingId])
}
