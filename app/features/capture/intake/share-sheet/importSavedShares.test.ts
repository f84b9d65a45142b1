import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { MAIN_OPS_SQL } from '@fendles/client/schema/uploadQueue'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { importSavedShares, removeSavedShares } from './importSavedShares'

const phone = vi.hoisted(() => ({ person: 'ana', files: new Map<string, string>() }))
vi.mock('@fendles/app/base/platform/share-sheet/shareSheet', () => ({
  shareSheet: {
    readSaved: async () => [...phone.files].map(([name, text]) => ({ name, text })),
    removeSaved: (name: string) => phone.files.delete(name),
  },
}))
vi.mock('@fendles/app/base/account/auth', () => ({
  auth: { getPerson: () => ({ id: phone.person }) },
}))
vi.mock('@fendles/app/base/frame/appLog')

let client: LibraryClient
beforeEach(async () => {
  Object.assign(phone, { person: 'ana', files: new Map() })
  client = await openTestClient()
})
afterEach(() => client.close())

type Change = { id?: string; context?: string; revision?: number; isUndone?: boolean }

function save(person: string, sharedText: string, change: Change = {}): string {
  const { id = newId(), context = '', revision = 1, isUndone = false } = change
  const share = { shareKey: id, sharedText, context, revision }
  const saved = { id, person, madeAt: '2026-03-01T10:00:00Z', isUndone, share }
  phone.files.set(`${id}.${revision}.json`, JSON.stringify(saved))
  return id
}

const notes = () =>
  client.db.getAll(Sql`SELECT content, created_at AS madeAt FROM items ORDER BY content`)

const madeAt = '2026-03-01T10:00:00.000000Z'

test('adds shares from the share sheet only once, in their latest version', async () => {
  save('ana', 'Milk')
  const id = save('ana', 'Tea', { context: 'Green', revision: 10 })
  save('ana', 'Tea', { id, revision: 9 })
  const undone = save('ana', 'Salt')
  save('ana', 'Salt', { id: undone, revision: 2, isUndone: true })
  await Promise.all([importSavedShares(client), importSavedShares(client)])
  expect(await notes()).toEqual([
    { content: 'Green\n\nTea', madeAt },
    { content: 'Milk', madeAt },
  ])
  expect(phone.files.size).toBe(0)
  const waiting = await client.db.getAll(
    Sql`SELECT 1 FROM ${MAIN_OPS_SQL} WHERE entity = 'share_capture'`,
  )
  expect(waiting).toHaveLength(2)
})

test('adds only the shares of the person who was signed in when the import began', async () => {
  save('ana', 'Milk')
  save('ben', 'Tea')
  const taking = importSavedShares(client)
  phone.person = 'ben'
  await taking
  expect(await notes()).toEqual([{ content: 'Milk', madeAt }])
  expect([...phone.files.values()]).toEqual([expect.stringContaining('"ben"')])
})

test('keeps a share that fails and continues with the others', async () => {
  phone.files.set('a.json', '{"id":')
  save('ana', 'Milk')
  save('ana', 'Tea')
  vi.spyOn(client, 'write').mockRejectedValueOnce(new Error('The disk is full.'))
  await importSavedShares(client)
  expect(await notes()).toEqual([{ content: 'Tea', madeAt }])
  expect(phone.files.size).toBe(2)
  await importSavedShares(client)
  expect(await notes()).toHaveLength(2)
  expect([...phone.files.keys()]).toEqual(['a.json'])
})

test('deletes the person’s waiting shares if their library is removed, but not those of others', async () => {
  save('ana', 'Milk')
  save('ben', 'Tea')
  await removeSavedShares('kept')
  expect(phone.files.size).toBe(2)
  await removeSavedShares('cleared')
  expect([...phone.files.values()]).toEqual([expect.stringContaining('"ben"')])
})
