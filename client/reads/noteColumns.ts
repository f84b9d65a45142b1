import { notes } from '@fendles/core/schema/notes'
import { isFendleHereSql } from './noteConditions'

/** Lists show the beginning of a note, so that is all they read. */
export const CONTENT_PREVIEW_MAX_CHARS = 4000

const PREVIEW_COLUMNS = Object.keys(notes.columns).filter((column) => column !== 'import_id')

export function notePreviewColumnsSql(note = 'i'): string {
  return PREVIEW_COLUMNS.map((column) =>
    column === 'content'
      ? `substr(${note}.content, 1, ${CONTENT_PREVIEW_MAX_CHARS}) AS content`
      : `${note}.${column} AS ${column}`,
  ).join(', ')
}

/** The fendle on which the note was filed first. */
export function firstFendleSql(note: string): string {
  return `(SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = ${note}.id AND ic.deleted_at IS NULL AND ${isFendleHereSql('ic.category_id')}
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
  note: string,
  chars: number | null = CONTENT_PREVIEW_MAX_CHARS,
): Record<keyof NamedNote, string> {
  return {
    title: `${note}.title`,
    content: chars === null ? `${note}.content` : `substr(${note}.content, 1, ${chars})`,
    sourceUrl: `${note}.source_url`,
    enrichment: `${note}.enrichment`,
    recordedMs: recordedMsSql(note),
  }
}

export function namingColumnsSql(note: string, chars?: number | null): string {
  const values = Object.entries(namingValues(note, chars))
  return values.map(([name, value]) => `${value} AS ${name}`).join(', ')
}

export function homeNoteColumnsSql(note = 'i'): string {
  return `${notePreviewColumnsSql(note)}, ${firstFendleSql(note)} AS firstFendleId`
}

/** How long a note is that was only spoken. Null where one of its recordings doesn't say. */
function recordedMsSql(note: string): string {
  return `iif(trim(${note}.content) = '', (
    SELECT iif(count(duration_ms) = count(*), sum(duration_ms), NULL) FROM recordings
    WHERE item_id = ${note}.id AND deleted_at IS NULL), NULL)`
}
