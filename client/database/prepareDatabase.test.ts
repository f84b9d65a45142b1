import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { databaseFileName } from '../schema/libraryFile'
import { prepareDatabase, SchemaMismatchError } from './prepareDatabase'
import { openLibraryFile } from './testLibrary'

let folder: string
let db: ReturnType<typeof openLibraryFile>

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'fendles-test-'))
  db = openLibraryFile(folder, databaseFileName(idFrom('anna')))
})

afterEach(async () => {
  await db.close()
  await rm(folder, { recursive: true })
})

test('creates the tables of a new file once', async () => {
  expect(await prepareDatabase(db)).toEqual({ created: true })
  expect(await prepareDatabase(db)).toEqual({ created: false })
})

test('a failed creation leaves nothing behind', async () => {
  await db.execute(Sql`CREATE TABLE activity_log (id TEXT)`)
  await expect(prepareDatabase(db)).rejects.toThrow('already exists')
  expect(await db.getAll(Sql`SELECT name FROM sqlite_master WHERE name = 'items'`)).toEqual([])
  await db.execute(Sql`DROP TABLE activity_log`)
  expect(await prepareDatabase(db)).toEqual({ created: true })
})

test('deleted texts can no longer be read in the file', async () => {
  await prepareDatabase(db)
  await db.execute(Sql`INSERT INTO client_state (name, value) VALUES ('draft', 'Sapphire')`)
  await db.execute(Sql`DELETE FROM client_state WHERE name = 'draft'`)
  const { fileName } = db
  await db.close()
  // Moves the changes from SQLite's log to the file.
  const file = new DatabaseSync(join(folder, fileName))
  file.exec('PRAGMA wal_checkpoint(TRUNCATE)')
  file.close()
  expect(await readFile(join(folder, fileName), 'latin1')).not.toContain('Sapphire')
  db = openLibraryFile(folder, fileName)
})

test('refuses a file with other tables, or without a record of its tables', async () => {
  await prepareDatabase(db)
  const stored = JSON.stringify({ version: 23, fingerprint: 'abc' })
  await db.execute(Sql`UPDATE client_state SET value = ? WHERE name = 'schema'`, [stored])
  const refusal = prepareDatabase(db)
  await expect(refusal).rejects.toThrow(SchemaMismatchError)
  await expect(refusal).rejects.toThrow('is version 23 with fingerprint abc, but this build')

  await db.execute(Sql`DELETE FROM client_state WHERE name = 'schema'`)
  await expect(prepareDatabase(db)).rejects.toThrow('client_state table but no schema record')
})
