import type { StatementSync } from 'node:sqlite'
import type { SyncedTable } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { Database } from '../storage/database'

/** Reads rows in the format that is sent to devices. */
export function createSentRows(db: Database) {
  const tables = new Map(syncedTableList.map((table) => [table.sync.serverTable, table]))
  const statements = new Map<string, StatementSync>()

  return (account: string, serverTable: string, id: string): string | null => {
    const table = tables.get(serverTable)
    if (!table) return null
    const statement = statements.get(serverTable) ?? db.prepare(sentRowSql(table))
    statements.set(serverTable, statement)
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
