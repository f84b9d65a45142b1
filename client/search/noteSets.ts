import { timeBound } from '@fendles/core/dates/rowTime'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { SearchSource } from '@fendles/core/search/searchFilters'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import type { SqlParams } from '../database/port'
import { isInNoteSql } from '../reads/fileInText'
import { carriesTaskSql, isUnderFendleSql } from '../reads/noteConditions'
import { HOLDS_THING_OF_KIND_SQL } from '../reads/smartFendles'
import { typedTaskSql } from '../reads/taskConditions'

/** SQL text with one "?" for each parameter. */
export type SqlPiece = { sql: Sql; params: SqlParams }

// Notes as sets of row ids. A query of one letter finds most notes of a library, and asking a set
// about each of them takes a fraction of the time of asking their rows.

export const ARCHIVED_NOTES_SQL = Sql`SELECT rowid FROM items
  WHERE deleted_at IS NULL AND status = 'archived'`

const SUB_NOTES_SQL = Sql`SELECT rowid FROM items WHERE parent_item_id IS NOT NULL AND deleted_at IS NULL`

/** Notes that are nothing but a task, which is found itself. */
const TYPED_TASKS_SQL = Sql`SELECT typed.rowid FROM item_entities typing
  CROSS JOIN items typed ON typed.id = typing.item_id
  WHERE typing.anchor_text <> '' AND typing.deleted_at IS NULL AND ${typedTaskSql(Sql`typed`)}`

/** A condition on a row id: a note that searches show, and that the filter lets through. */
export function isSearchedNoteSql(rowid: Sql, filter: SearchFilter): SqlPiece {
  const criteria = noteCriteriaSql(filter)
  const isWanted = Sql`AND ${rowid} IN (SELECT i.rowid FROM items i
    WHERE i.deleted_at IS NULL AND ${criteria.sql})`
  return {
    sql: Sql`${rowid} NOT IN (${SUB_NOTES_SQL} UNION ALL ${TYPED_TASKS_SQL})
      ${criteria.sql === '' ? Sql`` : isWanted}`,
    params: criteria.params,
  }
}

/** What the filter asks of a note `i`; empty when that is nothing. */
export function noteCriteriaSql(filter: SearchFilter): SqlPiece {
  const conditions: Sql[] = []
  const params: string[] = []
  function narrow(condition: Sql, ...values: string[]): void {
    conditions.push(Sql`(${condition})`)
    params.push(...values)
  }
  const { fendleId, onlyHere, hasTask, kinds = [], content, savedAfter, savedBefore } = filter
  if (fendleId) narrow(onlyHere ? ON_FENDLE_SQL : isUnderFendleSql(Sql`i`), fendleId)
  if (hasTask) narrow(carriesTaskSql(Sql`i`))
  if (kinds.length > 0) {
    const holdsThing = HOLDS_THING_OF_KIND_SQL
    const isAbout = kinds.includes('video') ? Sql`${holdsThing} OR ${IS_VIDEO_SQL}` : holdsThing
    narrow(isAbout, JSON.stringify(kinds))
  }
  if (content) narrow(HAS_CONTENT[content])
  if (savedAfter) narrow(Sql`i.created_at >= ?`, timeBound(savedAfter))
  if (savedBefore) narrow(Sql`i.created_at < ?`, timeBound(savedBefore))
  return { sql: joinSql(conditions, ' AND '), params }
}

const ON_FENDLE_SQL = Sql`i.id IN (SELECT item_id FROM item_categories
  WHERE category_id = ? AND deleted_at IS NULL)`

/** Saved from the page of a video. */
const IS_VIDEO_SQL = Sql`i.id IN (SELECT item_id FROM note_sources
  WHERE kind = 'video' AND deleted_at IS NULL)`

const HAS_CONTENT: Record<SearchSource, Sql> = {
  photos: hasFileSql(Sql`kind = 'image'`),
  videos: hasFileSql(Sql`kind = 'video'`),
  audio: Sql`${hasFileSql(Sql`mime LIKE 'audio/%'`)} OR ${hasRecordingSql()}`,
  recordings: hasRecordingSql(),
  files: hasFileSql(Sql`kind IN ('pdf', 'file')`),
  links: Sql`i.source_url IS NOT NULL`,
}

/** On the server or still on its way there. */
function hasFileSql(condition: Sql): Sql {
  const isFound = (table: Sql) =>
    Sql`${condition} AND ${isInNoteSql(Sql`${table}.id`, Sql`${table}.item_id`)}`
  return Sql`i.id IN (
    SELECT item_id FROM attachments WHERE deleted_at IS NULL AND ${isFound(Sql`attachments`)}
    UNION ALL SELECT item_id FROM files_to_send
      WHERE belongs_to = 'attachment' AND ${isFound(Sql`files_to_send`)})`
}

function hasRecordingSql(): Sql {
  return Sql`i.id IN (SELECT item_id FROM recordings WHERE deleted_at IS NULL)`
}
