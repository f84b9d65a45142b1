import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { notes } from '@fendles/core/schema/notes'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { ensureSampleLibrary, SAMPLE_PEOPLE } from '../sample/sampleLibrary'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { startTestServer, type TestServer } from '../testServer'
import { sessionClient } from './sessionClient'

/**
 * Tables without a column for the owner. Add a table here only if deleting an account also removes
 * the account's data from that table.
 */
const WITHOUT_OWNER = [
  'fendles_behind',
  'note_words',
  'note_words_config',
  'note_words_data',
  'note_words_docsize',
  'note_words_idx',
  'purges',
  'sharing_changes',
  'sharing_revisions',
  'sync_log_starts',
  'sqlite_sequence',
  // Filled when an account is deleted, to tell its devices why they were signed out.
  'sessions_of_deleted_accounts',
]

const OWNER_COLUMNS = ['account', 'user_id', 'email', 'bucket', 'session_id']

test('deletes all data of an account that has used every feature, and keeps other people’s notes', async () => {
  const server = await startTestServer({ sample: true })
  const { db, people, sessions } = server.context
  const nora = await ensureSampleLibrary(server)
  const { ask } = sessionClient(server, sessions.start(nora.userId))
  await ask(paths.me.deviceTokens, { method: 'POST', body: { platform: 'ios', label: 'Phone' } })
  await ask(paths.imports.pairingCodes, { method: 'POST' })
  await ask(paths.me.mediaBackfills, { method: 'POST' })
  const others = [SAMPLE_PEOPLE.elias, SAMPLE_PEOPLE.samira].map(({ email }) => {
    const { userId } = people.byEmail(email) ?? nora
    return accountRows(db, userId)
  })
  const elias = at(others, 0)
  const notesOfOthers = () => others.map((rows) => rows.where(notes, Sql`TRUE`).map(({ id }) => id))
  const before = notesOfOthers()
  expect(filesWith(server, 'Gunnar has smelled of apples')).not.toEqual([])
  expect(filesWith(server, 'gunnar')).not.toEqual([])
  await expect.poll(() => elias.where(shared_note_copies, Sql`TRUE`).length).toBeGreaterThan(0)
  // Checks every table in the database, so that new tables can't be forgotten.
  const owned = ownedColumns(db)
  expect(tablesOf(db).filter((name) => !owned.has(name))).toEqual(WITHOUT_OWNER.toSorted())

  expect((await ask(paths.me.person, { method: 'DELETE' })).status).toBe(200)
  // These ids remain, so that other people's devices learn which shared notes to remove.
  await expect
    .poll(() => tracesOf(db, [nora.userId, nora.id, nora.email]))
    .toEqual(['ended_shares.owner_id', 'sync_log.object_id'])
  expect(elias.where(shared_note_copies, Sql`TRUE`)).toEqual([])
  expect(notesOfOthers()).toEqual(before)
  // The text that Nora had written is gone, from the search indexes too.
  expect(filesWith(server, 'Gunnar has smelled of apples')).toEqual([])
  expect(filesWith(server, 'gunnar')).toEqual([])

  for (const { account } of others) {
    const other = sessionClient(server, sessions.start(account))
    await other.ask(paths.me.person, { method: 'DELETE' })
  }
  const isEmpty = (name: string) => !db.prepare(Sql`SELECT 1 FROM ${quoteIdent(name)}`).get()
  await expect.poll(() => [...owned].filter(([name]) => !isEmpty(name))).toEqual([])
  const files = readdirSync(server.folder, { recursive: true }).map(String)
  const kept = files.filter((name) => !name.startsWith('server.db'))
  expect(kept.toSorted()).toEqual(['files', 'incoming', 'signing.key'])
  await server.stop()
})

function tablesOf(db: Database): string[] {
  const tables = db.prepare(Sql`SELECT name FROM sqlite_schema WHERE type = 'table' ORDER BY name`)
  return tables.all().map(({ name }) => String(name))
}

function ownedColumns(db: Database): Map<string, string> {
  const columns = db.prepare(Sql`SELECT name FROM pragma_table_info(?)`)
  return new Map(
    tablesOf(db).flatMap((table) => {
      const names = columns.all(table).map(({ name }) => String(name))
      const owner = OWNER_COLUMNS.find((name) => names.includes(name))
      return owner && !table.startsWith('note_words') ? [[table, owner] as const] : []
    }),
  )
}

function tracesOf(db: Database, texts: string[]): string[] {
  const columns = db.prepare(Sql`SELECT name FROM pragma_table_info(?)`)
  return tablesOf(db).flatMap((table) =>
    columns.all(table).flatMap(({ name }) => {
      const column = quoteIdent(String(name))
      const holds = joinSql(
        texts.map(() => Sql`instr(${column}, ?) > 0`),
        ' OR ',
      )
      const found = db.prepare(Sql`SELECT 1 FROM ${quoteIdent(table)} WHERE ${holds}`).get(...texts)
      return found ? [`${table}.${name}`] : []
    }),
  )
}

function filesWith({ folder }: TestServer, words: string): string[] {
  const entries = readdirSync(folder, { withFileTypes: true, recursive: true })
  const files = entries.filter((entry) => entry.isFile())
  return files
    .filter(({ parentPath, name }) => readFileSync(join(parentPath, name)).includes(words))
    .map(({ name }) => name)
}
