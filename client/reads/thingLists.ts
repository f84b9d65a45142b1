import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { littleMoreThanLink } from '@fendles/core/links/littleMoreThanLink'
import { sourceAvailability } from '@fendles/core/links/sourceStatus'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { jsonObjectSql, makeRead, type Read } from './makeRead'
import { type NamedNote, namingValues } from './noteColumns'
import { isLiveNoteSql, isTopLevelSql } from './noteConditions'
import { type ThingDetails, type ThingRow, thingDetails } from './savedThings'
import { type ThingFendle, thingFendlesSql } from './thingFendles'
import { liveThingsOfKindSql, THING_VALUES } from './thingsOfKind'

/** A row of a list of things. */
export type ListedThing = Omit<ThingRow, 'thingId'> & {
  /** Its own fendles and those of its notes. The first is where most of it is. */
  fendles: readonly Pick<ThingFendle, 'fendleId'>[]
  /** Where an event takes place. */
  venueName: string | null
  /** What came of reading the page of an article, not that of a note which only names it. */
  sourceStatus: string | null
} & (
    | { id: ThingId; noteId?: undefined }
    /** What becomes a thing once it is read, such as a link. Until then its note stands for it. */
    | { id: string; noteId: NoteId; isUnread?: boolean }
  )

const { thingId: id, ...DETAILS } = THING_VALUES

const VALUES: Record<Exclude<keyof ListedThing, 'noteId'>, Sql> = {
  id,
  ...DETAILS,
  fendles: Sql`json(${thingFendlesSql(Sql`entities`)})`,
  venueName: Sql`(SELECT venue.name FROM entities venue
    WHERE venue.id = entities.venue_entity_id AND venue.deleted_at IS NULL)`,
  sourceStatus: Sql`(SELECT i.source_status
    FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE entities.kind = 'article_paper' AND link.entity_id = entities.id
      AND link.deleted_at IS NULL AND link.found_in IS NOT 'note' AND i.source_url IS NOT NULL
    ORDER BY i.enrichment IS NULL, i.created_at LIMIT 1)`,
}

/** Rows as one JSON text: they come several times as fast as by themselves. */
type Packed = { rows: string }

/** The things of a kind, the newest first: all, or the first ones, to show while all are read. */
export function listedThingsRead(kind: ThingKind, limit = -1): Read<Packed> {
  return makeRead(
    Sql`SELECT '[' || coalesce(group_concat(thing), '') || ']' AS rows FROM (
      SELECT ${jsonObjectSql(VALUES)} AS thing FROM entities WHERE ${liveThingsOfKindSql(kind)}
      ORDER BY entities.created_at DESC, entities.id DESC LIMIT ?)`,
    [limit],
  )
}

const unpacked = new WeakMap<object, ListedThing[]>()

/** Live reads give everybody the same row until it changes. */
export function listedThings([packed]: readonly Packed[]): ListedThing[] {
  if (!packed) return NONE
  const things = unpacked.get(packed) ?? (JSON.parse(packed.rows) as ListedThing[])
  unpacked.set(packed, things)
  return things
}

const NONE: ListedThing[] = []

const details = new WeakMap<ListedThing, ThingDetails>()

/** What the thing says of itself. In a long list, that takes time only for those that are looked at. */
export function detailsOf(thing: ListedThing): ThingDetails {
  const known = details.get(thing) ?? thingDetails(thing)
  details.set(thing, known)
  return known
}

/** The page of an article is gone. */
export function isPageGone({ sourceStatus }: ListedThing): boolean {
  return sourceAvailability({ hasEnrichment: false, sourceStatus }) === 'gone'
}

type LinkRow = NamedNote & {
  id: NoteId
  createdAt: string
  updatedAt: string
  sourceStatus: string | null
  /** JSON */
  fendles: string
}

/** No text of so many letters is little more than a link. */
const LONG_TEXT = 4000

/** The fendles of the note `i` of a query, in the form that things have theirs. */
export const NOTE_FENDLES_SQL = Sql`(SELECT json_group_array(json_object('fendleId', category_id))
  FROM item_categories WHERE item_id = i.id AND deleted_at IS NULL)`

/** The notes whose link hasn't been read, as long as nothing else is known to be on them, in no order. */
export function unreadLinksRead(): Read<LinkRow> {
  const naming = Object.entries(namingValues(Sql`i`, null)).map(
    ([name, value]) => Sql`${value} AS ${quoteIdent(name)}`,
  )
  return makeRead(
    Sql`SELECT i.id, ${joinSql(naming)}, i.created_at AS createdAt, i.updated_at AS updatedAt,
      i.source_status AS sourceStatus,
      ${NOTE_FENDLES_SQL} AS fendles
    FROM items i
    WHERE i.source_url IS NOT NULL AND i.enrichment IS NULL AND length(i.content) < ${LONG_TEXT}
      AND ${isLiveNoteSql(Sql`i`)} AND ${isTopLevelSql(Sql`i`)}
      AND NOT EXISTS (SELECT 1 FROM item_entities link
        JOIN entities thing ON thing.id = link.entity_id AND thing.deleted_at IS NULL
        WHERE link.item_id = i.id AND link.deleted_at IS NULL AND thing.kind <> 'task')`,
  )
}

/** Those that will be articles, as far as one can tell: a longer text only has a link in it. */
export function linksAsArticles(links: readonly LinkRow[]): ListedThing[] {
  return links
    .filter(({ content, sourceUrl }) => littleMoreThanLink(content, sourceUrl ?? ''))
    .map((link) => {
      const { id, createdAt, updatedAt, sourceStatus, sourceUrl } = link
      return {
        ...NOT_YET_SAVED,
        id,
        noteId: id,
        name: displayTitleOf(link),
        kind: 'article_paper',
        attributes: JSON.stringify({ sourceUrl }),
        createdAt,
        updatedAt,
        sourceStatus,
        fendles: JSON.parse(link.fendles),
      }
    })
}

/** What is no thing yet says this much of itself. */
export const NOT_YET_SAVED = {
  nameStatus: 'auto',
  createdBy: 'user',
  state: null,
  stateAt: null,
  attributeMeta: '{}',
  startsAt: null,
  endsAt: null,
  allDay: 0,
  timezone: null,
  venueEntityId: null,
  venueName: null,
  sourceStatus: null,
}

/** Both in one list, the newest first. */
export function withThingsToCome(
  things: readonly ListedThing[],
  toCome: readonly ListedThing[],
): readonly ListedThing[] {
  if (toCome.length === 0) return things
  return [...things, ...toCome].sort((a, b) => compareTexts(b.createdAt, a.createdAt))
}
