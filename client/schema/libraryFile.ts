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

/** A file never changes its shape: a build with other tables raises this and starts a new file. */
export const SCHEMA_VERSION = 24

/** What `schemaFingerprint` gave for each version. Written down, so that no start has to compute it. */
export const SCHEMA_FINGERPRINTS = {
  24: '87fea1e33129f24b',
}

const DATABASE_FILE_PREFIX = 'fendles-library-v'
/** Before the name of a damaged library, which was downloaded anew. */
export const SET_ASIDE_PREFIX = 'damaged-'

const FILE_NAME = /^(?:earlier-\d+-)?fendles-library-v(\d+)(?:-([0-9a-f]{24}))?\.db$/

/** Each account has its own file, and a file name tells nothing of the account. */
export function accountSlug(userId: AccountId): string {
  return sha256Hex(`fendles-account:${userId}`).slice(0, 24)
}

export function databaseFileName(userId: AccountId, version = SCHEMA_VERSION): string {
  return `${DATABASE_FILE_PREFIX}${version}-${accountSlug(userId)}.db`
}

/** The name from before every account had a file of its own. */
export function legacyDatabaseFileName(version = SCHEMA_VERSION): string {
  return `${DATABASE_FILE_PREFIX}${version}.db`
}

/** For a file whose tables aren't those of its version any more, as happens in development. */
export function earlierFileName(fileName: string): string {
  return `earlier-${Date.now()}-${fileName}`
}

/** Null for a name that is no library file's; a null account for the older form of the name. */
export function parseDatabaseFileName(
  name: string,
): { version: number; account: string | null } | null {
  const match = FILE_NAME.exec(name)
  return match && { version: Number(match[1]), account: match[2] ?? null }
}

/** Tells one schema from another, whatever the order in which its tables are declared. */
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
