import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { ADDED_COLUMNS, databaseFileName } from '../schema/libraryFile'
import { prepareDatabase, SchemaMismatchError } from './prepareDatabase'
import { buildSearchIndex, forgetDeletedWords } from './searchIndex'
import { openLibraryFile } from './testLibrary'
import { addRows, noteRow, rowTimes } from './testRows'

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
  await prepareDatabase(db)
  await prepareDatabase(db)
  expect(await db.getAll(Sql`SELECT * FROM items`)).toEqual([])
})

test('adds new columns to the file of an earlier build', async () => {
  await prepareDatabase(db)
  for (const { table, column } of ADDED_COLUMNS) {
    await db.execute(Sql`ALTER TABLE ${quoteIdent(table.name)} DROP COLUMN ${quoteIdent(column)}`)
  }
  await prepareDatabase(db)
  for (const { table, column } of ADDED_COLUMNS) {
    await db.getAll(Sql`SELECT ${quoteIdent(column)} FROM ${quoteIdent(table.name)}`)
  }
})

test('a failed creation leaves nothing behind', async () => {
  await db.execute(Sql`CREATE TABLE activity_log (id TEXT)`)
  await expect(prepareDatabase(db)).rejects.toThrow('already exists')
  expect(await db.getAll(Sql`SELECT name FROM sqlite_master WHERE name = 'items'`)).toEqual([])
  await db.execute(Sql`DROP TABLE activity_log`)
  await prepareDatabase(db)
})

test('deleted texts can no longer be read in the file', async () => {
  await prepareDatabase(db)
  await buildSearchIndex(db, rowTimes.created_at)
  await db.execute(Sql`INSERT INTO client_state (name, value) VALUES ('draft', 'Sapphire')`)
  await addRows(db, notes, [
    noteRow({ id: 'kept', content: 'Garnet' }),
    noteRow({ id: 'deleted', content: 'Sapphire', enrichment: '{"title":"Sapphire"}' }),
  ])
  const transcript_text = 'Sapphire'
  await addRows(db, recordings, [
    { id: 'deleted', item_id: 'deleted', transcript_text, ...rowTimes },
  ])
  await db.execute(Sql`DELETE FROM client_state WHERE name = 'draft'`)
  await db.execute(Sql`DELETE FROM items WHERE id = 'deleted'`)
  await db.execute(Sql`DELETE FROM recordings`)

  await forgetDeletedWords(db)
  const files = await readdir(folder)
  const texts = await Promise.all(files.map((name) => readFile(join(folder, name), 'latin1')))
  const isReadable = (word: RegExp) => texts.some((text) => word.test(text))
  // The search index contains words in lower case.
  expect([isReadable(/garnet/), isReadable(/sapphire/i)]).toEqual([true, false])
})

test('refuses a file with tables of another version, or without a record of their version', async () => {
  await prepareDatabase(db)
  const stored = JSON.stringify({ version: 23, fingerprint: 'abc' })
  await db.execute(Sql`UPDATE client_state SET value = ? WHERE name = 'schema'`, [stored])
  const refusal = prepareDatabase(db)
  await expect(refusal).rejects.toThrow(SchemaMismatchError)
  await expect(refusal).rejects.toThrow('is version 23 with fingerprint abc, but this build')

  await db.execute(Sql`DELETE FROM client_state WHERE name = 'schema'`)
  await expect(prepareDatabase(db)).rejects.toThrow('client_state table but no schema record')
})
