import { columnDefinitionSql } from '@fendles/core/schema/columnDefinitionSql'
import {
  isSynced,
  type SyncedTable,
  type Table,
  type TableIndex,
} from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { FENDLE_COUNT_TRIGGERS } from './countStatements'
import { RECORDINGS_INDEX_STATEMENTS } from './searchIndexStatements'
import { allTables } from './tables'
import { addMarkSql, type MarkedChange } from './uploadQueue'

/** While a library fact with this name exists, changes to synced rows aren't marked for upload. */
export const BULK_WRITE_FLAG = 'bulk_write'

/** The statements that create a new library file, in order. The search index for notes and things is built later. */
export function baselineStatements(tables: Table[] = allTables): Sql[] {
  return [
    ...tables.flatMap((table) => createStatements(table)),
    ...tables.filter(isSynced).flatMap(markTriggersSql),
    ...(tables.some(({ name }) => name === 'recordings') ? RECORDINGS_INDEX_STATEMENTS : []),
    ...(tables.some(({ name }) => name === 'fendle_counts') ? FENDLE_COUNT_TRIGGERS : []),
  ]
}

/** Creates this build's device-only tables in an older file, if they are missing. */
export function ensureLocalTablesStatements(): Sql[] {
  return allTables
    .filter((table) => !isSynced(table))
    .flatMap((table) => createStatements(table, { ifNotExists: true }))
}

type CreateOptions = { ifNotExists?: boolean }

function createStatements(table: Table, options?: CreateOptions): Sql[] {
  return [
    createTableSql(table, options),
    ...table.indexes.map((index) => createIndexSql(table, index, options)),
    ...(isSynced(table) ? [] : [deleteTriggerSql(table, options)]),
  ]
}

/** Without a delete trigger, live reads don't notice when a whole table is emptied. The trigger itself does nothing. */
function deleteTriggerSql({ name }: Table, { ifNotExists = false }: CreateOptions = {}): Sql {
  const create = ifNotExists ? Sql`CREATE TRIGGER IF NOT EXISTS` : Sql`CREATE TRIGGER`
  return Sql`${create} ${quoteIdent(`${name}_delete`)} AFTER DELETE ON ${quoteIdent(name)} WHEN false BEGIN\n  SELECT 1;\nEND`
}

export function createTableSql(table: Table, { ifNotExists = false }: CreateOptions = {}): Sql {
  const columns = Object.entries(table.columns).map(
    ([name, { spec }]) => Sql`  ${columnDefinitionSql(name, spec)}`,
  )
  const create = ifNotExists ? Sql`CREATE TABLE IF NOT EXISTS` : Sql`CREATE TABLE`
  return Sql`${create} ${quoteIdent(table.name)} (\n${joinSql(columns, ',\n')}\n)`
}

export function createIndexSql(
  table: Table,
  { name, columns, unique = false, where }: TableIndex,
  { ifNotExists = false }: CreateOptions = {},
): Sql {
  const create = unique ? Sql`CREATE UNIQUE INDEX` : Sql`CREATE INDEX`
  const unlessThere = ifNotExists ? Sql` IF NOT EXISTS` : Sql``
  const on = Sql`${quoteIdent(table.name)} (${joinSql(columns.map(quoteIdent))})`
  const only = where === undefined ? Sql`` : Sql` WHERE ${where}`
  return Sql`${create}${unlessThere} ${quoteIdent(name)} ON ${on}${only}`
}

/**
 * Triggers that tell the sync engine about local changes, in the same transaction. They ignore changes that the
 * engine itself makes, which would otherwise be sent back to the server.
 */
function markTriggersSql(table: SyncedTable): Sql[] {
  const local = Sql`NOT powersync_in_sync_operation() AND NOT EXISTS (SELECT 1 FROM "client_state" WHERE "name" = ${quoteText(BULK_WRITE_FLAG)})`
  const columns = Object.keys(table.columns).map(quoteIdent)
  const changes = columns.map((column) => Sql`OLD.${column} IS NOT NEW.${column}`)

  function trigger(event: Sql, when: Sql, change: MarkedChange): Sql {
    const name = quoteIdent(`${table.name}_mark_${event.toLowerCase()}`)
    const head = Sql`CREATE TRIGGER ${name} AFTER ${event} ON ${quoteIdent(table.name)}`
    return Sql`${head} FOR EACH ROW WHEN ${when} BEGIN\n  ${addMarkSql(change, table.name)};\nEND`
  }

  return [
    trigger(Sql`INSERT`, local, 'PUT'),
    trigger(Sql`UPDATE`, Sql`${local} AND (${joinSql(changes, ' OR ')})`, 'PATCH'),
    trigger(Sql`DELETE`, local, 'DELETE'),
  ]
}
