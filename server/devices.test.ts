import { fendleRow, noteRow } from '@fendles/client/database/testRows'
import { categories, item_categories } from '@fendles/client/schema/fendleTables'
import { items } from '@fendles/client/schema/items'
import { pairId } from '@fendles/client/schema/pairId'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { newId } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'

let server: TestServer
let anna: TestPerson
const devices: TestDevice[] = []

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
})

afterEach(async () => {
  for (const device of devices.splice(0)) await device.close()
  await server.stop()
  vi.restoreAllMocks()
})

test('two devices write apart and end with one library, which nobody else sees', async () => {
  const phone = await device(anna, 'phone')
  const tablet = await device(anna, 'tablet')
  const [shopping, soup, tea] = [newId(), newId(), newId()]
  await phone.write(saveNote, { id: shopping, content: 'Milk\n\nBread' })
  await phone.write(saveOnFendle, { id: soup, content: 'Tomato soup', fendle: 'Recipes' })
  await tablet.write(saveOnFendle, { id: tea, content: 'Mint tea', fendle: 'Recipes' })
  await Promise.all([phone.connect(), tablet.connect()])
  await expect.poll(() => contents(phone)).toEqual(['Milk\n\nBread', 'Mint tea', 'Tomato soup'])
  await expect.poll(() => isSame(phone, tablet), { timeout: 4000 }).toBe(true)
  const fendles = [{ name: 'Recipes', notes: 'Mint tea, Tomato soup' }]
  expect(await fendlesWithNotes(tablet)).toEqual(fendles)

  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(editNote, { id: shopping, from: 'Milk', to: 'Oat milk' })
  await tablet.write(editNote, { id: shopping, from: 'Bread', to: 'Rye bread' })
  await tablet.write(deleteNote, tea)
  await tablet.connect()
  await phone.connect()
  await expect.poll(() => contents(phone)).toEqual(['Oat milk\n\nRye bread', 'Tomato soup'])
  await expect.poll(() => isSame(phone, tablet), { timeout: 4000 }).toBe(true)

  const stranger = await device(await server.person('ben'), 'stranger')
  await stranger.connect()
  await stranger.db.powersync.waitForFirstSync()
  expect(await contents(stranger)).toEqual([])
}, 20_000)

test('a server that goes down again and again loses nothing and doubles nothing', async () => {
  // The sync engine tells of every lost connection.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const phone = await device(anna, 'phone')
  const log = newId()
  await phone.write(saveNote, { id: log, content: 'Log' })
  await phone.connect()
  const lines: string[] = []
  for (let round = 1; round <= 4; round++) {
    for (const part of ['a', 'b', 'c']) {
      lines.push(`Line ${round}${part}`)
      await phone.write(appendLine, { id: log, line: lines.at(-1) ?? '' })
      await phone.write(saveNote, { id: newId(), content: `Note ${round}${part}` })
    }
    await server.restart()
  }
  const tablet = await device(anna, 'tablet')
  await tablet.connect()
  const text = ['Log', ...lines].join('\n\n')
  await expect.poll(() => contentOf(tablet, log), { timeout: 10_000 }).toBe(text)
  await expect.poll(() => isSame(phone, tablet), { timeout: 4000 }).toBe(true)
  expect(await contents(tablet)).toHaveLength(13)
}, 20_000)

async function device(person: TestPerson, name: string): Promise<TestDevice> {
  const opened = await openTestDevice(server, person, name)
  devices.push(opened)
  return opened
}

type NewNote = { id: string; content: string }

async function saveNote(ctx: WriteContext, { id, content }: NewNote): Promise<void> {
  await ctx.insert(items, noteRow({ id, content, user_id: ctx.userId }))
  const payload = { content, source: 'text' }
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload })
}

async function saveOnFendle(ctx: WriteContext, note: NewNote & { fendle: string }): Promise<void> {
  const [categoryId, name] = [ctx.newId(), note.fendle]
  await ctx.insert(categories, fendleRow({ id: categoryId, name, user_id: ctx.userId }))
  await ctx.queue({ entity: 'category', entityId: categoryId, op: 'upsert', payload: { name } })
  await saveNote(ctx, note)
  const times = { created_at: ctx.now, updated_at: ctx.now }
  const link = { item_id: note.id, category_id: categoryId }
  await ctx.insert(item_categories, { id: pairId(note.id, categoryId), ...link, ...times })
  const payload = { categoryId }
  await ctx.queue({ entity: 'item_category', entityId: note.id, op: 'upsert', payload })
}

async function editNote(ctx: WriteContext, edit: { id: string; from: string; to: string }) {
  await changeText(ctx, edit.id, (text) => text.replace(edit.from, edit.to))
}

async function appendLine(ctx: WriteContext, { id, line }: { id: string; line: string }) {
  await changeText(ctx, id, (text) => `${text}\n\n${line}`)
}

async function changeText(ctx: WriteContext, id: string, change: (text: string) => string) {
  const note = await ctx.tx.get<{ content: string }>('SELECT content FROM items WHERE id = ?', [id])
  const contentBase = note?.content ?? ''
  const content = change(contentBase)
  await ctx.update(items, id, { content, client_updated_at: ctx.now, updated_at: ctx.now })
  const payload = { content, contentBase }
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload })
}

async function deleteNote(ctx: WriteContext, id: string): Promise<void> {
  await ctx.update(items, id, { deleted_at: ctx.now, updated_at: ctx.now })
  await ctx.queue({ entity: 'item', entityId: id, op: 'delete', payload: {} })
}

async function isSame(one: TestDevice, other: TestDevice): Promise<boolean> {
  return JSON.stringify(await one.rows()) === JSON.stringify(await other.rows())
}

async function contents({ db }: TestDevice): Promise<string[]> {
  const sql = 'SELECT content FROM items WHERE deleted_at IS NULL ORDER BY content'
  return (await db.getAll<{ content: string }>(sql)).map(({ content }) => content)
}

async function contentOf({ db }: TestDevice, id: string): Promise<string | undefined> {
  const note = await db.get<{ content: string }>('SELECT content FROM items WHERE id = ?', [id])
  return note?.content
}

function fendlesWithNotes({ db }: TestDevice) {
  return db.getAll(`SELECT c.name, group_concat(i.content, ', ' ORDER BY i.content) AS notes
    FROM item_categories ic
    JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    JOIN items i ON i.id = ic.item_id
    WHERE ic.deleted_at IS NULL GROUP BY c.id`)
}
