import { notes } from '@fendles/core/schema/notes'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { isFendleHereSql } from './noteConditions'

/** Lists show the beginning of a note, so that is all they read. */
export const CONTENT_PREVIEW_MAX_CHARS = 4000

const PREVIEW_COLUMNS = Object.keys(notes.columns).filter((column) => column !== 'import_id')

export function notePreviewColumnsSql(note = Sql`i`): Sql {
  const columns = PREVIEW_COLUMNS.map((column) =>
    column === 'content'
      ? Sql`substr(${note}.content, 1, ${CONTENT_PREVIEW_MAX_CHARS}) AS content`
      : Sql`${note}.${quoteIdent(column)}`,
  )
  return joinSql(columns)
}

/** The fendle on which the note was filed first. */
export function firstFendleSql(note: Sql): Sql {
  return Sql`(SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = ${note}.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
    ORDER BY ic.created_at, ic.category_id LIMIT 1)`
}

/** All that `displayTitle` names a note by. */
export type NamedNote = {
  title: string | null
  /** The beginning of its text. */
  content: string
  sourceUrl: string | null
  enrichment: string | null
  recordedMs: number | null
}

/** The column or expression for each of them, with `chars` signs of the text; null for all. */
export function namingValues(
  note: Sql,
  chars: number | null = CONTENT_PREVIEW_MAX_CHARS,
): Record<keyof NamedNote, Sql> {
  return {
    title: Sql`${note}.title`,
    content: chars === null ? Sql`${note}.content` : beginningSql(note, chars),
    sourceUrl: Sql`${note}.source_url`,
    enrichment: Sql`${note}.enrichment`,
    recordedMs: recordedMsSql(note),
  }
}

/** An address can be longer than that, and of a link that is cut off the signs would be the name. */
function beginningSql(note: Sql, chars: number): Sql {
  const beginning = Sql`substr(${note}.content, 1, ${chars})`
  return Sql`iif(instr(${beginning}, '](') > 0,
    substr(${note}.content, 1, ${CONTENT_PREVIEW_MAX_CHARS}), ${beginning})`
}

export function namingColumnsSql(note: Sql, chars?: number | null): Sql {
  const values = Object.entries(namingValues(note, chars))
  return joinSql(values.map(([name, value]) => Sql`${value} AS ${quoteIdent(name)}`))
}

/** How long a note is that was only spoken. Null where one of its recordings doesn't say. */
function recordedMsSql(note: Sql): Sql {
  return Sql`iif(trim(${note}.content) = '', (
    SELECT iif(count(duration_ms) = count(*), sum(duration_ms), NULL) FROM recordings
    WHERE item_id = ${note}.id AND deleted_at IS NULL), NULL)`
}
