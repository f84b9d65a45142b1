import { Sql } from '@fendles/core/schema/sql'
import { filesInNotesSql, noteFilterSql, SENT_FILES_SQL } from '@fendles/core/search/noteFilter'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import { typedTaskSql } from '@fendles/core/tasks/taskConditions'
import type { SqlParams } from '../database/port'

export type SqlPiece = { sql: Sql; params: SqlParams }

export function jsonListSql(values: readonly number[]): SqlPiece {
  return { sql: Sql`?`, params: [JSON.stringify(values)] }
}

/**
 * Notes that consist only of a task, as row ids. Search results show the task instead. A query of one letter finds most
 * notes of a library, and checking each of them against a set is much faster than reading their rows.
 */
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
  return noteFilterSql(filter, { files: FILES_SQL })
}

const UNSENT_FILES_SQL = filesInNotesSql(Sql`files_to_send`, Sql`belongs_to = 'attachment'`)
const FILES_SQL = Sql`${SENT_FILES_SQL} UNION ALL ${UNSENT_FILES_SQL}`
