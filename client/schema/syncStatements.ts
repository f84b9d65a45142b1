import type { ColumnSpec } from '@fendles/core/schema/column'
import type { SyncedTable } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { isRefusedNoteSql } from './refusedNote'

/**
 * Tables whose rows belong to a note, with the column that contains the note's id. If the server refused to create the
 * note, downloads don't delete these rows, although the server doesn't have them.
 */
const NOTE_ID_COLUMNS = new Map([
  ['items', 'id'],
  ['item_categories', 'item_id'],
  ['item_entities', 'item_id'],
])

/**
 * Columns that are derived from a note's document. While the document contains text that the server doesn't
 * have, downloads mustn't overwrite them.
 */
const DOCUMENT_COLUMNS = new Map([
  ['items', ['title', 'content']],
  ['shared_note_copies', ['title', 'content']],
])

/** A statement parameter in the sync engine's format: the downloaded row's id, or one of its columns. */
type SyncParameter = 'Id' | { Column: string }

type SyncStatement = { sql: Sql; params: SyncParameter[] }

/** How the sync engine writes downloaded rows to one of our tables. */
type ApplyStatements = { put: SyncStatement; delete: SyncStatement; clear: string }

export function applyStatementsFor(table: SyncedTable): ApplyStatements {
  const name = quoteIdent(table.name)
  const noteId = NOTE_ID_COLUMNS.get(table.name)
  const unlessRefused = noteId
    ? Sql` AND NOT ${isRefusedNoteSql(Sql`${name}.${quoteIdent(noteId)}`)}`
    : Sql``
  return {
    put: putStatementFor(table),
    delete: { sql: Sql`DELETE FROM ${name} WHERE "id" = ?1${unlessRefused}`, params: ['Id'] },
    clear: Sql`DELETE FROM ${name}`,
  }
}

export function putStatementFor(table: SyncedTable): SyncStatement {
  const columns = Object.keys(table.columns)
  const names = joinSql(columns.map(quoteIdent))
  const values = columns.map((_, index) => Sql`?${index + 1}`)
  const documentColumns = DOCUMENT_COLUMNS.get(table.name)
  const changes = columns
    .filter((column) => column !== 'id')
    .map((column) => {
      const name = quoteIdent(column)
      const current = Sql`${quoteIdent(table.name)}.${name}`
      return documentColumns?.includes(column)
        ? Sql`${name} = CASE WHEN EXISTS (SELECT 1 FROM "note_text_updates" WHERE "item_id" = excluded."id") THEN ${current} ELSE excluded.${name} END`
        : Sql`${name} = excluded.${name}`
    })
  return {
    sql: Sql`INSERT INTO ${quoteIdent(table.name)} (${names}) VALUES (${joinSql(values)}) ON CONFLICT ("id") DO UPDATE SET ${joinSql(changes)}`,
    params: Object.entries(table.columns).map(([column, { spec }]) =>
      column === 'id' ? 'Id' : { Column: sentKeyOf(column, spec) },
    ),
  }
}

/** The column's name in the sync stream. */
export function sentKeyOf(column: string, { from }: ColumnSpec): string {
  if (from === undefined) return column
  if (!/^[a-z_][a-z0-9_]*$/.test(from)) {
    throw new Error(
      `Column ${column} is filled from "${from}", which is not the name of a column the sync file sends. Write the server's column name.`,
    )
  }
  return from
}
