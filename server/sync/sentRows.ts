import type { StatementSync } from 'node:sqlite'
import type { SyncedTable } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { Database } from '../storage/database'

/** Reads rows as they are sent to devices, by the table names used in the sync stream. */
export function createSentRows(db: Database) {
  const tables = new Map(syncedTableList.map((table) => [table.sync.serverTable, table]))
  const statements = new Map<string, StatementSync>()

  return (account: string, type: string, id: string): string | null => {
    const table = tables.get(type)
    if (!table) return null
    const statement = statements.get(type) ?? db.prepare(sentRowSql(table))
    statements.set(type, statement)
    return (statement.get(account, id) as { data: string } | undefined)?.data ?? null
  }
}

function sentRowSql({ name, columns }: SyncedTable): Sql {
  const row = Object.keys(columns)
    .filter((column) => column !== 'id')
    .map((column) => Sql`${quoteText(column)}, ${quoteIdent(column)}`)
  // json_patch removes null values, which most columns have. Devices treat missing columns as null.
  return Sql`SELECT json_patch('{}', json_object(${joinSql(row)})) AS data
    FROM ${quoteIdent(name)} WHERE "account" = ? AND "id" = ?`
}
