import { columnDefinition } from '@fendles/core/schema/columnDefinition'
import {
  isSynced,
  type SyncedTable,
  type Table,
  type TableIndex,
} from '@fendles/core/schema/defineTable'
import { quoteIdent, quoteText } from '@fendles/core/schema/quoteIdent'
import { FENDLE_COUNT_TRIGGERS } from './countStatements'
import { RECORDINGS_INDEX_STATEMENTS } from './searchIndexStatements'
import { allTables } from './tables'

/** While a row of this name is in `client_state`, changes of synced rows leave no marks. */
export const BULK_WRITE_FLAG = 'bulk_write'

/** Everything that a new library file starts with, in order. */
export function baselineStatements(tables: Table[] = allTables): string[] {
  return [
    ...tables.flatMap((table) => createStatements(table)),
    ...tables.filter(isSynced).flatMap(markTriggersSql),
    ...(tables.some(({ name }) => name === 'recordings') ? RECORDINGS_INDEX_STATEMENTS : []),
    ...(tables.some(({ name }) => name === 'fendle_counts') ? FENDLE_COUNT_TRIGGERS : []),
  ]
}

/** Gives an older file this build's device-only tables and leaves those it has alone. */
export function ensureLocalTablesStatements(tables: Table[] = allTables): string[] {
  return tables
    .filter((table) => !isSynced(table))
    .flatMap((table) => createStatements(table, { ifNotExists: true }))
}

type CreateOptions = { ifNotExists?: boolean }

function createStatements(table: Table, options?: CreateOptions): string[] {
  return [
    createTableSql(table, options),
    ...table.indexes.map((index) => createIndexSql(table, index, options)),
    ...(isSynced(table) ? [] : [deleteTriggerSql(table, options)]),
  ]
}

/** SQLite empties a table without triggers at one stroke, of which no live read would hear. */
function deleteTriggerSql({ name }: Table, { ifNotExists = false }: CreateOptions = {}): string {
  const trigger = `${ifNotExists ? 'IF NOT EXISTS ' : ''}${quoteIdent(`${name}_delete`)}`
  return `CREATE TRIGGER ${trigger} AFTER DELETE ON ${quoteIdent(name)} WHEN false BEGIN\n  SELECT 1;\nEND`
}

export function createTableSql(table: Table, { ifNotExists = false }: CreateOptions = {}): string {
  const columns = Object.entries(table.columns).map(
    ([name, { spec }]) => `  ${columnDefinition(name, spec)}`,
  )
  const create = `CREATE TABLE ${ifNotExists ? 'IF NOT EXISTS ' : ''}${quoteIdent(table.name)}`
  return `${create} (\n${columns.join(',\n')}\n)`
}

export function createIndexSql(
  table: Table,
  { name, columns, unique = false, where }: TableIndex,
  { ifNotExists = false }: CreateOptions = {},
): string {
  const create = `CREATE ${unique ? 'UNIQUE ' : ''}INDEX ${ifNotExists ? 'IF NOT EXISTS ' : ''}`
  const on = `${quoteIdent(table.name)} (${columns.map(quoteIdent).join(', ')})`
  return `${create}${quoteIdent(name)} ON ${on}${where === undefined ? '' : ` WHERE ${where}`}`
}

/**
 * The triggers that tell the sync engine of a local change, in the same transaction. Rows that the
 * engine itself is applying leave no mark, or they would go back to the server.
 */
function markTriggersSql(table: SyncedTable): string[] {
  const type = quoteText(table.name)
  const local = `NOT powersync_in_sync_operation() AND NOT EXISTS (SELECT 1 FROM "client_state" WHERE "name" = '${BULK_WRITE_FLAG}')`
  const changed = Object.keys(table.columns)
    .map(quoteIdent)
    .map((column) => `OLD.${column} IS NOT NEW.${column}`)
    .join(' OR ')

  function trigger(event: 'insert' | 'update' | 'delete', when: string, mark: string): string {
    const name = quoteIdent(`${table.name}_mark_${event}`)
    const head = `CREATE TRIGGER ${name} AFTER ${event.toUpperCase()} ON ${quoteIdent(table.name)}`
    return `${head} FOR EACH ROW WHEN ${when} BEGIN\n  INSERT INTO powersync_crud${mark};\nEND`
  }

  return [
    trigger('insert', local, `(op, id, type, data) VALUES ('PUT', NEW."id", ${type}, '{}')`),
    trigger(
      'update',
      `${local} AND (${changed})`,
      `(op, id, type, data) VALUES ('PATCH', NEW."id", ${type}, '{}')`,
    ),
    trigger('delete', local, `(op, id, type) VALUES ('DELETE', OLD."id", ${type})`),
  ]
}
