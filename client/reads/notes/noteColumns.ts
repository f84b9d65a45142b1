import { notes } from '@fendles/core/schema/notes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { isFendleHereSql } from './noteConditions'

/** Enough for lists that show only the beginning of a note. */
export const MAX_PREVIEW_CHARS = 4000

/** Enough to name a note without a title. */
export const MAX_NAMING_CHARS = 300

const PREVIEW_COLUMNS = Object.keys(notes.columns).filter((column) => column !== 'import_id')

/** Columns of `items AS i`. */
export const NOTE_PREVIEW_COLUMNS_SQL = joinSql(
  PREVIEW_COLUMNS.map((column) =>
    column === 'content'
      ? Sql`substr(i.content, 1, ${MAX_PREVIEW_CHARS}) AS content`
      : Sql`i.${quoteIdent(column)}`,
  ),
)

export function firstFendleSql(note: Sql): Sql {
  return Sql`(SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = ${note}.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
    ORDER BY ic.created_at, ic.category_id LIMIT 1)`
}

/** The kinds of the things found in the note, separated by commas. */
export function thingKindsSql(note: Sql): Sql {
  return Sql`(SELECT group_concat(DISTINCT e.kind) FROM item_entities ie
    JOIN entities e ON e.id = ie.entity_id AND e.deleted_at IS NULL
    WHERE ie.item_id = ${note}.id AND ie.deleted_at IS NULL)`
}

/**
 * When the note's text was last edited. `updated_at` would also count filing the note, and whatever the server does with
 * it. For an archived note, this is about when it was archived, because that isn't stored.
 */
export function editedAtSql(note: Sql): Sql {
  return Sql`iif(${note}.status = 'archived', ${note}.updated_at, ${note}.client_updated_at)`
}

/** What `displayTitle` needs to name a note. */
export type NamedNote = {
  title: string | null
  /** The beginning of the note's text, or all of it. */
  content: string
  sourceUrl: string | null
  enrichment: string | null
  recordedMs: number | null
}

/**
 * The fields of a `NamedNote`, as SQL. `content` has the first `chars` characters of the text, or
 * more if they contain a link. If `chars` is null, it has the whole text.
 */
export function namingValues(
  note: Sql,
  chars: number | null = MAX_PREVIEW_CHARS,
): Record<keyof NamedNote, Sql> {
  return {
    title: Sql`${note}.title`,
    content: chars === null ? Sql`${note}.content` : beginningSql(note, chars),
    sourceUrl: Sql`${note}.source_url`,
    enrichment: Sql`${note}.enrichment`,
    recordedMs: recordedMsSql(note),
  }
}

/** If the beginning contains a link, reads more, because a truncated link would be shown as raw Markdown. */
function beginningSql(note: Sql, chars: number): Sql {
  const beginning = Sql`substr(${note}.content, 1, ${chars})`
  return Sql`iif(instr(${beginning}, '](') > 0,
    substr(${note}.content, 1, ${MAX_PREVIEW_CHARS}), ${beginning})`
}

export function namingColumnsSql(note: Sql, chars?: number | null): Sql {
  const values = Object.entries(namingValues(note, chars))
  return joinSql(values.map(([name, value]) => Sql`${value} AS ${quoteIdent(name)}`))
}

/** The total length of the recordings, for a note that has no text. Null if a recording's length is unknown. */
function recordedMsSql(note: Sql): Sql {
  return Sql`iif(trim(${note}.content, char(32, 9, 10, 13)) = '', (
    SELECT iif(count(duration_ms) = count(*), sum(duration_ms), NULL) FROM recordings
    WHERE item_id = ${note}.id AND deleted_at IS NULL), NULL)`
}
