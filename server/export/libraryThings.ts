import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type ThingKind, thingKindSchema, thingKinds } from '@fendles/core/things/thingKinds'
import { groupBy } from '@fendles/core/values/groupBy'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import { keptThings } from '../things/keptThings'
import { inPages, type LeavingLibrary } from './leavingLibrary'

const COLUMNS = [
  ...(['id', 'name', 'kind', 'attributes', 'state', 'state_at', 'parent_entity_id'] as const),
  ...(['due_on', 'due_time', 'starts_at', 'ends_at', 'all_day', 'timezone'] as const),
  ...(['repeat_rule', 'recurrence', 'formatted_address', 'lat', 'lng', 'created_at'] as const),
] as const

type ThingRow = Pick<StoredRow<typeof things>, (typeof COLUMNS)[number]>

export type LibraryThing = {
  thing: ThingRow
  kind: ThingKind
  /** What its kind is called over a list. */
  page: string
  /** What is known of it, under names that say what it is. Nothing is there that is empty. */
  facts: Record<string, unknown>
  fendles: FendleId[]
  notes: NoteId[]
}

/** Everything in a library that is no note, as far as the person keeps it. */
export async function* libraryThings(library: LeavingLibrary): AsyncGenerator<LibraryThing[]> {
  const { rows } = library
  for await (const page of inPages(library, things, { columns: COLUMNS, longest: 'attributes' })) {
    const ids = page.map(({ id }) => id)
    const kept = keptThings(rows, ids)
    const ofThings = Sql`"entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`
    const listed = JSON.stringify(ids)
    const filings = groupBy(rows.where(thingFilings, ofThings, listed), (row) => row.entity_id)
    const links = groupBy(rows.where(thingLinks, ofThings, listed), (row) => row.entity_id)
    yield page
      .filter(({ id, kind }) => kind === 'task' || kept.has(id))
      .map((thing) => {
        // Kinds that only a newer build knows show as other things.
        const kind = thingKindSchema.catch('other').parse(thing.kind)
        return {
          thing,
          kind,
          page: thingKinds[kind].wording.many,
          facts: factsOf(thing),
          fendles: (filings.get(thing.id) ?? []).map(({ category_id }) => category_id),
          notes: (links.get(thing.id) ?? []).map(({ item_id }) => item_id),
        }
      })
  }
}

function factsOf(thing: ThingRow): Record<string, unknown> {
  const { kind: _, ...attributes } = recordOf(parsedJson(thing.attributes))
  const facts = {
    ...attributes,
    state: thing.state,
    stateSince: thing.state && thing.state_at,
    dueOn: thing.due_on,
    dueTime: thing.due_time,
    startsAt: thing.starts_at,
    endsAt: thing.ends_at,
    isAllDay: thing.all_day === 1,
    timezone: thing.timezone,
    repeats: thing.repeat_rule ?? thing.recurrence,
    address: thing.formatted_address,
    latitude: thing.lat,
    longitude: thing.lng,
  }
  return Object.fromEntries(Object.entries(facts).filter(([, value]) => isKnown(value)))
}

/** The pictures that the server keeps of pages don't come along. */
function isKnown(value: unknown): boolean {
  if (value === null || value === undefined || value === false || value === '') return false
  if (Array.isArray(value)) return value.length > 0
  return !(typeof value === 'string' && value.includes('/files/pictures/'))
}
