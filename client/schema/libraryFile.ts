import { sha256Hex } from '@fendles/core/ids/digests'
import type { AccountId } from '@fendles/core/ids/recordId'
import { isSynced, type Table } from '@fendles/core/schema/defineTable'
import { files_to_send, note_text_updates } from './deviceTables'
import {
  SEARCH_INDEX_FILL_STATEMENTS,
  SEARCH_INDEX_TABLE_STATEMENTS,
  SEARCH_INDEX_TRIGGER_STATEMENTS,
} from './searchIndexStatements'
import { baselineStatements } from './statements'
import { applyStatementsFor } from './syncStatements'
import { allTables } from './tables'

/** Increase this when the tables change, to create a new library file. */
export const SCHEMA_VERSION = 24

/** The result of `schemaFingerprint`, stored here so that it isn't computed at every start. */
export const SCHEMA_FINGERPRINTS = {
  24: '670b97bf991c587e',
}

/**
 * Columns that were added to device-only tables since the first build with this `SCHEMA_VERSION`. They must allow null.
 * `prepareDatabase` adds them to existing files. Earlier builds ignore them, so they open the same file.
 */
export const ADDED_COLUMNS: readonly { table: Table; column: string }[] = [
  { table: note_text_updates, column: 'known_membership' },
  { table: files_to_send, column: 'copy_of' },
  { table: files_to_send, column: 'known_membership' },
]

const DATABASE_FILE_PREFIX = 'fendles-library-v'
/** Marks a damaged library file that has been migrated as far as possible. */
export const SET_ASIDE_PREFIX = 'damaged-'

const FILE_NAME = /^(?:earlier-\d+-)?fendles-library-v(\d+)(?:-([0-9a-f]{24}))?\.db$/

/** A hash that identifies an account in file names without revealing its id. */
export function accountSlug(userId: AccountId): string {
  return sha256Hex(`fendles-account:${userId}`).slice(0, 24)
}

export function databaseFileName(userId: AccountId, version = SCHEMA_VERSION): string {
  return `${DATABASE_FILE_PREFIX}${version}-${accountSlug(userId)}.db`
}

/** The file name from before each account had its own file. */
export function legacyDatabaseFileName(version = SCHEMA_VERSION): string {
  return `${DATABASE_FILE_PREFIX}${version}.db`
}

/** The name of a replaced library file until it has been migrated. */
export function earlierFileName(fileName: string): string {
  return `earlier-${Date.now()}-${fileName}`
}

/** Null if this isn't the name of a library file. `account` is null for older names. */
export function parseDatabaseFileName(
  name: string,
): { version: number; account: string | null } | null {
  const match = FILE_NAME.exec(name)
  return match && { version: Number(match[1]), account: match[2] ?? null }
}

export function schemaFingerprint(tables: Table[] = allTables): string {
  const sorted = tables.map(withoutAddedColumns).toSorted((a, b) => (a.name < b.name ? -1 : 1))
  const synced = sorted.filter(isSynced)
  const texts = [
    ...baselineStatements(sorted),
    ...SEARCH_INDEX_TABLE_STATEMENTS,
    ...SEARCH_INDEX_FILL_STATEMENTS,
    ...SEARCH_INDEX_TRIGGER_STATEMENTS,
    ...synced.map(({ name, sync }) => `${name}=${sync.serverTable}`),
    JSON.stringify(synced.map(applyStatementsFor)),
  ]
  return sha256Hex(texts.join('\n;\n')).slice(0, 16)
}

function withoutAddedColumns(table: Table): Table {
  const columns = Object.entries(table.columns).filter(([name]) =>
    ADDED_COLUMNS.every((added) => added.table !== table || added.column !== name),
  )
  return { ...table, columns: Object.fromEntries(columns) }
}
