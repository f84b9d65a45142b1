import { columnDefinitionSql } from '@fendles/core/schema/columnDefinitionSql'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { ADDED_COLUMNS, SCHEMA_FINGERPRINTS, SCHEMA_VERSION } from '../schema/libraryFile'
import { baselineStatements } from '../schema/statements'
import { hasTable } from './hasTable'
import { readLibraryFact, writeLibraryFact } from './libraryFactTable'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from './port'

type SchemaRecord = { version: number; fingerprint: string }

const BUILD: SchemaRecord = {
  version: SCHEMA_VERSION,
  fingerprint: SCHEMA_FINGERPRINTS[SCHEMA_VERSION],
}

/** The file's name contains this build's schema version, but the file has different tables. */
export class SchemaMismatchError extends Error {
  override name = 'SchemaMismatchError'

  constructor(stored: SchemaRecord) {
    super(
      `The local database file is version ${stored.version} with fingerprint ${stored.fingerprint}, but this build's version ${BUILD.version} has fingerprint ${BUILD.fingerprint}. The schema was changed without raising SCHEMA_VERSION.`,
    )
  }
}

/** Creates the tables of a new file. For an existing file, checks that they match this build, and adds new columns. */
export async function prepareDatabase(db: LibraryDatabase): Promise<void> {
  // Without this, deleted notes, and those no longer shared, would remain readable in the file.
  await db.execute(Sql`PRAGMA secure_delete = ON`)
  if (await hasTable(db, 'client_state')) {
    const stored = await storedRecord(db)
    if (stored.version !== BUILD.version || stored.fingerprint !== BUILD.fingerprint) {
      throw new SchemaMismatchError(stored)
    }
    await addMissingColumns(db)
  } else await db.writeTransaction(createTables)
}

async function createTables(tx: LibraryTransaction): Promise<void> {
  for (const statement of baselineStatements()) await tx.execute(statement)
  await writeLibraryFact(tx, 'schema', JSON.stringify(BUILD))
}

async function addMissingColumns(db: LibraryDatabase): Promise<void> {
  for (const { table, column } of ADDED_COLUMNS) {
    const sql = Sql`SELECT 1 FROM pragma_table_info(?) WHERE name = ?`
    const [existing] = await db.getAll(sql, [table.name, column])
    const spec = table.columns[column]?.spec
    if (existing || !spec) continue
    const definition = columnDefinitionSql(column, spec)
    await db.execute(Sql`ALTER TABLE ${quoteIdent(table.name)} ADD COLUMN ${definition}`)
  }
}

async function storedRecord(db: LibraryReader): Promise<SchemaRecord> {
  const stored = await readLibraryFact(db, 'schema')
  const record: SchemaRecord | null = stored && JSON.parse(stored)
  if (!record) {
    throw new Error('The local database has a client_state table but no schema record.')
  }
  return record
}
