import { fendleRow } from '@fendles/client/database/testRows'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote, type NewNote } from '@fendles/client/writes/notes/makeNote'
import { runWrite, type WriteContext } from '@fendles/client/writes/runWrite'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForFollowUp, waitForSync } from './testSync'
import { appendLine, changeText } from './testWrites'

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

test('merges what two offline devices wrote, and shows it to nobody else', async () => {
  const phone = await device(anna, 'phone')
  const tablet = await device(anna, 'tablet')
  const [shopping, soup, tea] = [newId(), newId(), newId()]
  await phone.write(makeNote, { id: shopping, content: 'Milk\n\nBread' })
  await phone.write(saveOnFendle, { id: soup, content: 'Tomato soup', fendle: 'Recipes' })
  await tablet.write(saveOnFendle, { id: tea, content: 'Mint tea', fendle: 'Recipes' })
  phone.connect()
  tablet.connect()
  await expect.poll(() => contents(phone)).toEqual(['Milk\n\nBread', 'Mint tea', 'Tomato soup'])
  await waitForSync(server, phone, tablet)
  const fendles = [{ name: 'Recipes', notes: 'Mint tea, Tomato soup' }]
  expect(await fendlesWithNotes(tablet)).toEqual(fendles)

  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(editNote, { id: shopping, from: 'Milk', to: 'Oat milk' })
  await tablet.write(editNote, { id: shopping, from: 'Bread', to: 'Rye bread' })
  await tablet.write(deleteNotes, [tea])
  tablet.connect()
  phone.connect()
  await expect.poll(() => contents(phone)).toEqual(['Oat milk\n\nRye bread', 'Tomato soup'])
  await waitForSync(server, phone, tablet)

  const stranger = await device(await server.person('ben'), 'stranger')
  stranger.connect()
  await stranger.db.powersync.waitForFirstSync()
  expect(await contents(stranger)).toEqual([])
})

test('shows the same edit time on all devices after typing offline, even if a word was deleted again', async () => {
  const phone = await device(anna, 'phone')
  const tablet = await device(anna, 'tablet')
  const on = (day: string) => ({ userId: anna.userId, now: () => `${day}T10:00:00.000000Z` })
  const { id: plans } = await runWrite(phone.db, makeNote, [{ content: 'Flat' }], on('2026-03-02'))
  const { id } = await phone.write(makeNote, { content: 'Milk' })
  phone.connect()
  tablet.connect()
  await waitForSync(server, phone, tablet)
  await phone.disconnect()
  const plan = { noteId: plans, content: 'Flat\nCall the plumber tomorrow' }
  await runWrite(phone.db, changeNoteText, [plan], on('2026-03-04'))
  for (const content of ['Milk, tea', 'Milk']) {
    await phone.write(changeNoteText, { noteId: id, content })
  }
  phone.connect()
  // Fails unless all devices end up with the same rows, including the times.
  await waitForFollowUp(server, phone, tablet)
  // The server needs the time of typing, not of sending, to know which day "tomorrow" is.
  const editedAt = Sql`SELECT client_updated_at AS time FROM items WHERE id = ?`
  expect(await tablet.db.get(editedAt, [plans])).toEqual({ time: '2026-03-04T10:00:00.000000Z' })
})

test('loses and duplicates nothing if the server restarts again and again', async () => {
  // The sync engine logs every lost connection.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const phone = await device(anna, 'phone')
  const log = newId()
  await phone.write(makeNote, { id: log, content: 'Log' })
  phone.connect()
  const lines: string[] = []
  for (let round = 1; round <= 4; round++) {
    for (const part of ['a', 'b', 'c']) {
      lines.push(`Line ${round}${part}`)
      await phone.write(appendLine, { id: log, line: lines.at(-1) ?? '' })
      await phone.write(makeNote, { id: newId(), content: `Note ${round}${part}` })
    }
    await server.restart()
  }
  const tablet = await device(anna, 'tablet')
  tablet.connect()
  const text = ['Log', ...lines].join('\n\n')
  await expect.poll(() => contentOf(tablet, log)).toBe(text)
  await waitForSync(server, phone, tablet)
  expect(await contents(tablet)).toHaveLength(13)
})

test('applies changes only once if responses get lost', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const realFetch = fetch
  let pushes = 0
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, options) => {
    const answer = await realFetch(url, options)
    if (String(url).endsWith(paths.sync.push) && ++pushes % 3 !== 0) throw new TypeError('Cut off.')
    return answer
  })
  const phone = await device(anna, 'phone')
  const log = newId()
  await phone.write(makeNote, { id: log, content: 'Log' })
  for (const line of ['One', 'Two', 'Three']) await phone.write(appendLine, { id: log, line })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  expect(pushes).toBe(3)
  const tablet = await device(anna, 'tablet')
  tablet.connect()
  await expect.poll(() => contentOf(tablet, log)).toBe('Log\n\nOne\n\nTwo\n\nThree')
})

async function device(person: TestPerson, name: string): Promise<TestDevice> {
  const opened = await openTestDevice(server, person, name)
  devices.push(opened)
  return opened
}

async function saveOnFendle(ctx: WriteContext, note: NewNote & { fendle: string }): Promise<void> {
  const [fendleId, name] = [ctx.newId(), note.fendle]
  await ctx.insert(fendles, fendleRow({ id: fendleId, name, user_id: ctx.userId }))
  await ctx.queue({ entity: 'category', entityId: fendleId, op: 'upsert', payload: { name } })
  await makeNote(ctx, { ...note, fendles: [fendleId] })
}

async function editNote(ctx: WriteContext, edit: { id: NoteId; from: string; to: string }) {
  await changeText(ctx, edit.id, (text) => text.replace(edit.from, edit.to))
}

async function contents({ db }: TestDevice): Promise<string[]> {
  const sql = Sql`SELECT content FROM items WHERE deleted_at IS NULL ORDER BY content`
  return (await db.getAll<{ content: string }>(sql)).map(({ content }) => content)
}

async function contentOf({ db }: TestDevice, id: string): Promise<string | undefined> {
  const note = await db.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [id])
  return note?.content
}

function fendlesWithNotes({ db }: TestDevice) {
  return db.getAll(Sql`SELECT c.name, group_concat(i.content, ', ' ORDER BY i.content) AS notes
    FROM item_categories ic
    JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    JOIN items i ON i.id = ic.item_id
    WHERE ic.deleted_at IS NULL GROUP BY c.id`)
}
