import { isFloating } from '@fendles/core/events/repeats/seriesFrame'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type ThingKind, thingKindSchema, thingKinds } from '@fendles/core/things/thingKinds'
import { groupBy } from '@fendles/core/values/groupBy'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { keptThings } from '../things/keptThings'
import { type ExportedLibrary, readInPages } from './exportedLibrary'

const COLUMNS = [
  ...(['id', 'name', 'kind', 'attributes', 'state', 'state_at'] as const),
  ...(['parent_entity_id', 'sort_key'] as const),
  ...(['due_on', 'due_time', 'due_zone', 'starts_at', 'ends_at', 'all_day', 'timezone'] as const),
  ...(['venue_entity_id', 'repeat_rule', 'occurrence_of', 'hidden_in_fendles'] as const),
  ...(['recurrence', 'remind', 'formatted_address', 'lat', 'lng', 'created_at'] as const),
] as const

type ThingRow = Pick<StoredRow<typeof things>, (typeof COLUMNS)[number]>

export type LibraryThing = {
  thing: ThingRow
  kind: ThingKind
  /** The page that lists things of this kind, such as "Books". */
  page: string
  /** Non-empty details, under readable names such as `dueOn`. */
  facts: Record<string, unknown>
  fendles: FendleId[]
  notes: NoteId[]
}

export async function* libraryThings(library: ExportedLibrary): AsyncGenerator<LibraryThing[]> {
  const { rows } = library
  for await (const batch of readInPages(library, things, COLUMNS)) {
    const ids = batch.map(({ id }) => id)
    const keptIds = keptThings(rows, ids)
    const ofThings = Sql`"entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`
    const idList = JSON.stringify(ids)
    const filings = groupBy(rows.where(thingFilings, ofThings, idList), (row) => row.entity_id)
    const links = groupBy(rows.where(thingLinks, ofThings, idList), (row) => row.entity_id)
    const placeNames = namesOfPlaces(rows, batch)
    const deletedOccurrences = groupBy(
      rows.where(
        things,
        Sql`"occurrence_of" ${IS_ONE_OF_SQL} AND "hidden_in_fendles" AND "deleted_at" IS NULL`,
        idList,
      ),
      (row) => row.occurrence_of,
    )
    yield batch
      .filter(({ id, kind }) => kind === 'task' || keptIds.has(id))
      // Leaves out deleted occurrences of repeating events.
      .filter((thing) => thing.hidden_in_fendles === 0)
      .map((thing) => {
        // Kinds from newer versions of the app are exported as "other".
        const kind = thingKindSchema.catch('other').parse(thing.kind)
        return {
          thing,
          kind,
          page: thingKinds[kind].wording.many,
          facts: factsOf(thing, {
            place: placeNames.get(thing.venue_entity_id),
            exceptOn: (deletedOccurrences.get(thing.id) ?? []).map(occurrenceDay).sort(),
          }),
          fendles: (filings.get(thing.id) ?? []).map(({ category_id }) => category_id),
          notes: (links.get(thing.id) ?? []).map(({ item_id }) => item_id),
        }
      })
  }
}

function namesOfPlaces(rows: AccountRows, batch: readonly ThingRow[]) {
  const ids = batch.flatMap(({ venue_entity_id: id }) => id ?? [])
  const places = rows.findAll(things, [...new Set(ids)])
  return new Map<ThingId | null, string>(
    places.filter(({ deleted_at }) => deleted_at === null).map(({ id, name }) => [id, name]),
  )
}

function occurrenceDay({
  occurrence_start: start,
}: Pick<StoredRow<typeof things>, 'occurrence_start'>) {
  return start?.slice(0, 10)
}

type EventFacts = { place: string | undefined; exceptOn: unknown[] }

function factsOf(thing: ThingRow, { place, exceptOn }: EventFacts): Record<string, unknown> {
  const { kind: _, ...attributes } = recordOf(parsedJson(thing.attributes))
  const timeOf = (time: string | null) => (keepsClockTime(thing) ? time?.replace(/Z$/, '') : time)
  const facts = {
    ...attributes,
    state: thing.state,
    stateSince: thing.state && thing.state_at,
    dueOn: thing.due_on,
    dueTime: thing.due_time,
    dueZone: thing.due_zone,
    remind: thing.remind,
    startsAt: timeOf(thing.starts_at),
    endsAt: timeOf(thing.ends_at),
    isAllDay: thing.all_day === 1,
    timezone: thing.timezone,
    repeats: thing.repeat_rule ?? thing.recurrence,
    exceptOn,
    place,
    address: thing.formatted_address,
    latitude: thing.lat,
    longitude: thing.lng,
  }
  return Object.fromEntries(Object.entries(facts).filter(([, value]) => isExported(value)))
}

/**
 * Whether an event always takes place at the same local time. That is the case for repeating events without a time
 * zone, whose times are stored as if they were in UTC.
 */
export function keepsClockTime(
  thing: Pick<ThingRow, 'repeat_rule' | 'occurrence_of' | 'timezone' | 'all_day'>,
): boolean {
  const repeats = thing.repeat_rule !== null || thing.occurrence_of !== null
  return repeats && isFloating({ allDay: thing.all_day === 1, timezone: thing.timezone })
}

/** False for empty values, `false`, and the addresses of the server's copies of pictures from web pages. */
function isExported(value: unknown): boolean {
  if (value === null || value === undefined || value === false || value === '') return false
  if (Array.isArray(value)) return value.length > 0
  return !(typeof value === 'string' && value.includes('/files/pictures/'))
}
