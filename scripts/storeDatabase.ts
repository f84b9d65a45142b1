import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type SQLInputValue } from 'node:sqlite'
import { gzipSync } from 'node:zlib'
import { insertSql } from '@fendles/core/schema/insertSql'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { openTestAccount } from '../server/operations/testAccount'
import { startTestServer } from '../server/testServer'
import { settled } from '../server/testSettled'

// Stores a small database of this version of the server for `upgradeTables.test.ts`, with a row in every table. Run it
// before a release if a table has been added since the last one: `npx tsx scripts/storeDatabase.ts`.

const FOLDER = join(import.meta.dirname, '../server/storage/earlier')

/** A value for each type of column. Some texts must be JSON. */
const VALUES: Record<string, SQLInputValue> = {
  TEXT: '[]',
  INTEGER: 1,
  REAL: 1,
  BLOB: new Uint8Array([1]),
}

const server = await startTestServer()
const anna = await openTestAccount(server, 'anna')
await anna.allowAi()
await anna.note('Water the tomatoes', await anna.fendle('Garden'))
await settled(server, anna)
const copy = join(server.folder, 'copy.db')
server.context.db.prepare(Sql`VACUUM INTO ?`).run(copy)

const db = new DatabaseSync(copy, { enableForeignKeyConstraints: false })
// Without the triggers, which ignore rows of accounts that don't exist.
const triggers = db.prepare(Sql`SELECT name, sql FROM sqlite_schema WHERE type = 'trigger'`).all()
for (const { name } of triggers) db.exec(Sql`DROP TRIGGER ${quoteIdent(String(name))}`)
const tables = db.prepare(Sql`SELECT name FROM pragma_table_list
  WHERE schema = 'main' AND type = 'table' AND name NOT LIKE 'sqlite_%'`)
for (const table of tables.all().map(({ name }) => String(name))) {
  if (db.prepare(Sql`SELECT 1 FROM ${quoteIdent(table)}`).get()) continue
  const columns = db.prepare(Sql`SELECT name, type FROM pragma_table_info(?)`).all(table)
  const names = columns.map(({ name }) => String(name))
  db.prepare(insertSql(table, names)).run(
    ...columns.map(({ type }) => VALUES[String(type)] ?? null),
  )
}
for (const { sql } of triggers) db.exec(String(sql))
const version = db.prepare(Sql`PRAGMA user_version`).get()?.user_version
// Small pages, because most tables have one row.
db.exec(Sql`PRAGMA journal_mode = DELETE; PRAGMA page_size = 512; VACUUM`)
db.close()

mkdirSync(FOLDER, { recursive: true })
writeFileSync(join(FOLDER, `${version}.db.gz`), gzipSync(readFileSync(copy), { level: 9 }))
await server.stop()
