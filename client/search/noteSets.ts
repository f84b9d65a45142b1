import { timeBound } from '@fendles/core/dates/rowTime'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { SearchSource } from '@fendles/core/search/searchFilters'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import { hasOpenTaskSql, typedTaskSql } from '@fendles/core/tasks/taskConditions'
import type { SqlParams } from '../database/port'
import { HAS_THING_OF_KIND_SQL } from '../reads/fendles/smartFendles'
import { isInNoteSql } from '../reads/files/fileInText'
import { isOnFendleItselfSql, isUnderFendleSql } from '../reads/notes/noteConditions'

export type SqlPiece = { sql: Sql; params: SqlParams }

export function jsonListSql(values: readonly number[]): SqlPiece {
  return { sql: Sql`?`, params: [JSON.stringify(values)] }
}

// Sets of notes, as row ids. A query of one letter finds most notes of a library, and checking each of them against a
// set is much faster than reading their rows.

/** Includes the sub-notes of archived notes. There are few sub-notes, so SQLite begins with them. */
export const ARCHIVED_NOTES_SQL = Sql`SELECT rowid FROM items
  WHERE deleted_at IS NULL AND status = 'archived'
  UNION ALL SELECT part.rowid FROM items part CROSS JOIN items note ON note.id = part.parent_item_id
    WHERE part.deleted_at IS NULL AND note.deleted_at IS NULL AND note.status = 'archived'`

/** Notes that consist only of a task. Search results show the task instead. */
const TYPED_TASKS_SQL = Sql`SELECT typed.rowid FROM item_entities typing
  CROSS JOIN items typed ON typed.id = typing.item_id
  WHERE typing.anchor_text <> '' AND typing.deleted_at IS NULL AND ${typedTaskSql(Sql`typed`)}`

export function isSearchedNoteSql(rowid: Sql, filter: SearchFilter): SqlPiece {
  const criteria = noteCriteriaSql(filter)
  const isWanted = Sql`AND ${rowid} IN (SELECT i.rowid FROM items i
    WHERE i.deleted_at IS NULL AND ${criteria.sql})`
  return {
    sql: Sql`${rowid} NOT IN (${TYPED_TASKS_SQL})
      ${criteria.sql === '' ? Sql`` : isWanted}`,
    params: criteria.params,
  }
}

/** The filter's conditions on a note `i`; empty if there are none. */
export function noteCriteriaSql(filter: SearchFilter): SqlPiece {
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
  if (content) addCondition(HAS_CONTENT[content])
  if (savedAfter) addCondition(Sql`i.created_at >= ?`, timeBound(savedAfter))
  if (savedBefore) addCondition(Sql`i.created_at < ?`, timeBound(savedBefore))
  return { sql: joinSql(conditions, ' AND '), params }
}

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
