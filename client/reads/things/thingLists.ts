import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { littleMoreThanLink } from '@fendles/core/links/littleMoreThanLink'
import { sourceAvailability } from '@fendles/core/links/sourceStatus'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { Sql } from '@fendles/core/schema/sql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { jsonObjectSql, makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from '../notes/noteColumns'
import { isLiveNoteSql, isTopLevelSql } from '../notes/noteConditions'
import { type PackedRows, packedJsonRead } from '../packedRead'
import { type ThingDetails, type ThingRow, thingDetails } from './savedThings'
import { type ThingFendle, thingFendlesSql } from './thingFendles'
import { liveThingsOfKindSql, THING_VALUES } from './thingsOfKind'

export type ListedThing = Omit<ThingRow, 'thingId'> & {
  /** First the fendles that the thing was filed on, then the fendles of its notes. */
  fendles: readonly Pick<ThingFendle, 'fendleId'>[]
  venueName: string | null
  /** 1 for a repeating event. Its row stands for all its occurrences. */
  repeats: number
  /**
   * For an article: whether its page could be read. Taken from the note that the article was saved
   * with, not from notes that only mention it.
   */
  sourceStatus: string | null
} & (
    | { id: ThingId; noteId?: undefined }
    /** Something in a note that isn't a thing yet, such as a link that the server hasn't read. */
    | {
        id: string
        noteId: NoteId
        /** For a recipe: true if it couldn't be read, false while it is being read. */
        hasReadingFailed?: boolean
      }
  )

const { thingId: id, ...DETAILS } = THING_VALUES

const VALUES: Record<Exclude<keyof ListedThing, 'noteId'>, Sql> = {
  id,
  ...DETAILS,
  fendles: Sql`json(${thingFendlesSql(Sql`entities`)})`,
  venueName: Sql`(SELECT venue.name FROM entities venue
    WHERE venue.id = entities.venue_entity_id AND venue.deleted_at IS NULL)`,
  repeats: Sql`entities.repeat_rule IS NOT NULL`,
  sourceStatus: Sql`(SELECT i.source_status
    FROM item_entities link CROSS JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
    WHERE entities.kind = 'article_paper' AND link.entity_id = entities.id
      AND link.deleted_at IS NULL AND link.found_in IS NOT 'note' AND i.source_url IS NOT NULL
    ORDER BY i.enrichment IS NULL, i.created_at LIMIT 1)`,
}

/** Reads the things of a kind, newest first. Use `limit` to show the newest ones sooner. */
export function listedThingsRead(kind: ThingKind, limit = -1): Read<PackedRows<ListedThing>> {
  return packedJsonRead(
    Sql`SELECT ${jsonObjectSql(VALUES)} AS json_row FROM entities WHERE ${liveThingsOfKindSql(kind)}
    ORDER BY entities.created_at DESC, entities.id DESC LIMIT ?`,
    [limit],
  )
}

const details = new WeakMap<ListedThing, ThingDetails>()

/** Parses a thing's details on demand, because that would take too long for every row of a long list. */
export function detailsOf(thing: ListedThing): ThingDetails {
  const parsed = details.get(thing) ?? thingDetails(thing)
  details.set(thing, parsed)
  return parsed
}

export function isPageGone({ sourceStatus }: ListedThing): boolean {
  return sourceAvailability({ hasEnrichment: false, sourceStatus }) === 'gone'
}

type LinkRow = NamedNote & {
  id: NoteId
  createdAt: string
  updatedAt: string
  sourceStatus: string | null
  fendles: string
}

/** A note with a text this long consists of more than a link. */
const MIN_LONG_TEXT_CHARS = 4000

/**
 * Selects a note's fendles as JSON, like `ListedThing.fendles`. The query must use `i` as its alias
 * for `items`.
 */
export const NOTE_FENDLES_SQL = Sql`(SELECT json_group_array(json_object('fendleId', category_id))
  FROM item_categories WHERE item_id = i.id AND deleted_at IS NULL)`

/**
 * Reads notes that have a link but no things yet except tasks, in no particular order. If the person deleted what the
 * server found on the linked page, the link isn't listed again.
 */
export function linksWithoutThingRead(): Read<LinkRow> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`, null)}, i.created_at AS createdAt, i.updated_at AS updatedAt,
      i.source_status AS sourceStatus,
      ${NOTE_FENDLES_SQL} AS fendles
    FROM items i
    WHERE i.source_url IS NOT NULL AND i.enrichment IS NULL AND length(i.content) < ${MIN_LONG_TEXT_CHARS}
      AND ${isLiveNoteSql(Sql`i`)} AND ${isTopLevelSql(Sql`i`)}
      AND NOT EXISTS (SELECT 1 FROM item_entities link JOIN entities thing ON thing.id = link.entity_id
        WHERE link.item_id = i.id AND (link.found_in = 'source'
          OR (link.deleted_at IS NULL AND thing.deleted_at IS NULL AND thing.kind <> 'task')))`,
  )
}

/** Whether the note is listed as an article. Notes that contain the link within a longer text aren't. */
export function isListedArticle({ content, sourceUrl }: LinkRow): boolean {
  return littleMoreThanLink(content, sourceUrl ?? '')
}

export function linksAsArticles(links: readonly LinkRow[]): ListedThing[] {
  return links.filter(isListedArticle).map((link) => {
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
  repeats: 0,
  sourceStatus: null,
}

export function mergeNewestFirst(
  things: readonly ListedThing[],
  notYetSaved: readonly ListedThing[],
): readonly ListedThing[] {
  if (notYetSaved.length === 0) return things
  return [...things, ...notYetSaved].sort((a, b) => compareTexts(b.createdAt, a.createdAt))
}
