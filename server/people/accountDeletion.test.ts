import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DatabaseSync } from 'node:sqlite'
import { notes } from '@fendles/core/schema/notes'
import { quoteIdent } from '@fendles/core/schema/quoteIdent'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { at } from '@fendles/core/values/at'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { makeSampleLibrary, SAMPLE_PEOPLE } from '../sample/sampleLibrary'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { sessionClient } from './sessionClient'

/** Tables that don't say whose their rows are. A new one belongs here, once `deleteAccount` empties it. */
const WITHOUT_OWNER = [
  ...['note_words', 'note_words_config', 'note_words_data', 'note_words_docsize', 'note_words_idx'],
  ...['sharing_changes', 'sharing_revisions', 'sync_log_starts', 'sqlite_sequence'],
  // Tells a device why it was signed out.
  'sessions_of_deleted_accounts',
]

const OWNERS = ['account', 'user_id', 'email', 'bucket', 'session_id']

test('an account that has used everything leaves nothing but what belongs to others', async () => {
  const server = await startTestServer({ sample: true })
  const { db, people, sessions } = server.context
  const nora = await makeSampleLibrary(server)
  const { ask } = sessionClient(server, sessions.start(nora.userId))
  await ask(paths.me.deviceTokens, { method: 'POST', body: { platform: 'ios', label: 'Phone' } })
  await ask(paths.imports.pairingCodes, { method: 'POST' })
  await ask(paths.me.mediaBackfills, { method: 'POST' })
  const others = [SAMPLE_PEOPLE.elias, SAMPLE_PEOPLE.samira].map(({ email }) => {
    const { userId } = people.byEmail(email) ?? nora
    return accountRows(db, userId)
  })
  const elias = at(others, 0)
  const ownNotes = () => others.map((rows) => rows.where(notes, 'TRUE').map(({ id }) => id))
  const own = ownNotes()
  expect(filesWith(server, 'Gunnar smells of apples')).not.toEqual([])
  expect(filesWith(server, 'gunnar')).not.toEqual([])
  await expect.poll(() => elias.where(shared_note_copies, 'TRUE').length).toBeGreaterThan(0)
  // Whatever table there is: somebody adds one and thinks of nothing else.
  const owned = ownedColumns(db)
  expect(tablesOf(db).filter((name) => !owned.has(name))).toEqual(WITHOUT_OWNER.toSorted())

  expect((await ask(paths.me.person, { method: 'DELETE' })).status).toBe(200)
  // Others hear from whom they lost something, and their devices which rows to drop.
  await expect
    .poll(() => tracesOf(db, [nora.userId, nora.id, nora.email]))
    .toEqual(['ended_shares.owner_id', 'sync_log.object_id'])
  expect(elias.where(shared_note_copies, 'TRUE')).toEqual([])
  expect(ownNotes()).toEqual(own)
  // Words that only she had, also as the searches keep them.
  expect(filesWith(server, 'Gunnar smells of apples')).toEqual([])
  expect(filesWith(server, 'gunnar')).toEqual([])

  for (const { account } of others) {
    const other = sessionClient(server, sessions.start(account))
    await other.ask(paths.me.person, { method: 'DELETE' })
  }
  const isEmpty = (name: string) => !db.prepare(`SELECT 1 FROM ${quoteIdent(name)}`).get()
  await expect.poll(() => [...owned].filter(([name]) => !isEmpty(name))).toEqual([])
  const files = readdirSync(server.folder, { recursive: true }).map(String)
  const kept = files.filter((name) => !name.startsWith('server.db'))
  expect(kept.toSorted()).toEqual(['files', 'incoming', 'signing.key'])
  await server.stop()
})

function tablesOf(db: DatabaseSync): string[] {
  const tables = db.prepare("SELECT name FROM sqlite_schema WHERE type = 'table' ORDER BY name")
  return tables.all().map(({ name }) => String(name))
}

/** By table: the column that says whose a row is. */
function ownedColumns(db: DatabaseSync): Map<string, string> {
  const columns = db.prepare('SELECT name FROM pragma_table_info(?)')
  return new Map(
    tablesOf(db).flatMap((table) => {
      const names = columns.all(table).map(({ name }) => String(name))
      const owner = OWNERS.find((name) => names.includes(name))
      return owner && !table.startsWith('note_words') ? [[table, owner] as const] : []
    }),
  )
}

/** Where one of the texts still stands, in whatever column. */
function tracesOf(db: DatabaseSync, texts: string[]): string[] {
  const columns = db.prepare('SELECT name FROM pragma_table_info(?)')
  return tablesOf(db).flatMap((table) =>
    columns.all(table).flatMap(({ name }) => {
      const column = quoteIdent(String(name))
      const holds = texts.map(() => `instr(${column}, ?) > 0`).join(' OR ')
      const found = db.prepare(`SELECT 1 FROM ${quoteIdent(table)} WHERE ${holds}`).get(...texts)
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
