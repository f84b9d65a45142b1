import { timeBound } from '../dates/rowTime'
import { isOnFendleItselfSql, isUnderFendleSql } from '../fendles/notesOnFendles'
import { isInNoteSql } from '../files/fileInText'
import { joinSql, Sql } from '../schema/sql'
import { hasOpenTaskSql } from '../tasks/taskConditions'
import type { SearchSource } from './searchFilters'
import type { SearchFilter } from './searchQuestion'

/**
 * The filter's conditions on a note `i`, for devices and the server. Empty if there are none. Archived notes aren't left
 * out. `files` selects the files in the library, see `filesInNotesSql`.
 */
export function noteFilterSql(
  filter: SearchFilter,
  { files }: { files: Sql },
): { sql: Sql; params: string[] } {
  const conditions: Sql[] = []
  const params: string[] = []
  function addCondition(condition: Sql, ...values: string[]): void {
    conditions.push(Sql`(${condition})`)
    params.push(...values)
  }
  const { fendleId, onlyHere, hasTask, kinds = [], content, savedAfter, savedBefore } = filter
  if (fendleId) {
    const isInScopeSql = onlyHere ? isOnFendleItselfSql : isUnderFendleSql
    const parents = Sql`SELECT parent.id FROM items parent WHERE ${isInScopeSql(Sql`parent`)}`
    // Sub-notes are usually on no fendle, but people expect them where their note is.
    addCondition(
      Sql`${isInScopeSql(Sql`i`)} OR i.parent_item_id IN (${parents})`,
      fendleId,
      fendleId,
    )
  }
  if (hasTask) addCondition(hasOpenTaskSql(Sql`i`))
  if (kinds.length > 0) {
    const holdsThing = HAS_THING_OF_KIND_SQL
    const isAbout = kinds.includes('video') ? Sql`${holdsThing} OR ${IS_VIDEO_SQL}` : holdsThing
    addCondition(isAbout, JSON.stringify(kinds))
  }
  if (content) addCondition(hasContentSql(content, files))
  if (savedAfter) addCondition(Sql`i.created_at >= ?`, timeBound(savedAfter))
  if (savedBefore) addCondition(Sql`i.created_at < ?`, timeBound(savedBefore))
  return { sql: joinSql(conditions, ' AND '), params }
}

/**
 * An SQL condition on notes with the alias `i`. Takes a JSON list of kinds as its parameter. The "+" stops SQLite from
 * going through all things of these kinds.
 */
export const HAS_THING_OF_KIND_SQL = Sql`EXISTS (SELECT 1 FROM item_entities ie
  JOIN entities e ON e.id = ie.entity_id AND e.deleted_at IS NULL
  WHERE ie.item_id = i.id AND ie.deleted_at IS NULL AND +e.kind IN (SELECT value FROM json_each(?)))`

const IS_VIDEO_SQL = Sql`i.id IN (SELECT item_id FROM note_sources
  WHERE kind = 'video' AND deleted_at IS NULL)`

const HAS_RECORDING_SQL = Sql`i.id IN (SELECT item_id FROM recordings WHERE deleted_at IS NULL)`

function hasContentSql(content: SearchSource, files: Sql): Sql {
  const hasFileSql = (condition: Sql) =>
    Sql`i.id IN (SELECT item_id FROM (${files}) WHERE ${condition})`
  const conditions: Record<SearchSource, Sql> = {
    photos: hasFileSql(Sql`kind = 'image'`),
    videos: hasFileSql(Sql`kind = 'video'`),
    audio: Sql`${hasFileSql(Sql`mime LIKE 'audio/%'`)} OR ${HAS_RECORDING_SQL}`,
    recordings: HAS_RECORDING_SQL,
    files: hasFileSql(Sql`kind IN ('pdf', 'file')`),
    links: Sql`i.source_url IS NOT NULL`,
  }
  return conditions[content]
}

/** Selects the files in a table that notes still contain. */
export function filesInNotesSql(table: Sql, isFile: Sql): Sql {
  return Sql`SELECT item_id, kind, mime FROM ${table}
    WHERE ${isFile} AND ${isInNoteSql(Sql`${table}.id`, Sql`${table}.item_id`)}`
}

export const SENT_FILES_SQL = filesInNotesSql(Sql`attachments`, Sql`deleted_at IS NULL`)

/** Row ids of archived notes and their sub-notes. There are few sub-notes, so SQLite begins with them. */
export const ARCHIVED_NOTES_SQL = Sql`SELECT rowid FROM items
  WHERE deleted_at IS NULL AND status = 'archived'
  UNION ALL SELECT part.rowid FROM items part CROSS JOIN items note ON note.id = part.parent_item_id
    WHERE part.parent_item_id > '' AND part.deleted_at IS NULL
      AND note.deleted_at IS NULL AND note.status = 'archived'`
