import { sha256Hex } from '@fendles/core/ids/digests'
import type { AccountId } from '@fendles/core/ids/recordId'
import { isSynced, type Table } from '@fendles/core/schema/defineTable'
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
  24: '87fea1e33129f24b',
}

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
  const sorted = tables.toSorted((a, b) => (a.name < b.name ? -1 : 1))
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
