import { newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { readQueue } from '../../upload/readQueue'
import { runWrite, type Write } from '../runWrite'
import { deleteNotes, restoreNotes } from './deleteNotes'
import { captureNote, makeNote, type NewNote } from './makeNote'
import { removeNoteFromFendle } from './noteFilings'
import { setNotePinned } from './setNotePinned'

const NOW = '2026-03-02T10:00:00.000000Z'
const [id, home, garden] = [newId(), newId(), newId()]

let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER, now: () => NOW })

const savedNote = () => db.get(Sql`SELECT * FROM items`)

async function queued() {
  const { ops = [] } = (await readQueue(db, NOW)) ?? {}
  return ops.map(({ op }) => [op.entity, op.op, op.payload])
}

test.each<[string, Partial<NewNote>, object, object]>([
  ['plain text', {}, { title: null, classification_status: 'pending', created_at: NOW }, {}],
  ['a title', { title: 'Shop' }, { title: 'Shop' }, { title: 'Shop' }],
  ['an empty title', { title: '' }, { title: '' }, {}],
  [
    'a link',
    { content: 'See https://example.org/a now' },
    { source_url: 'https://example.org/a' },
    { content: 'See https://example.org/a now' },
  ],
  [
    'a parent note',
    { parentNoteId: home },
    { parent_item_id: home, classification_status: 'corrected' },
    { parentItemId: home },
  ],
  ['dictated text', { source: 'voice' }, { source: 'voice' }, { source: 'voice' }],
])('saves a note with %s', async (_, given, row, payload) => {
  await write(makeNote, { id, content: 'Milk', ...given })
  expect(await savedNote()).toMatchObject({ id, user_id: TEST_USER, ...row })
  const common = { content: 'Milk', source: 'text' }
  expect(await queued()).toEqual([['item', 'upsert', { ...common, ...payload }]])
})

test('a new note gets a document, and a fendle given twice is added once', async () => {
  const { opId } = await write(makeNote, { id, content: 'Milk', fendles: [home, garden, home] })
  const filing = (categoryId: string) => ({ categoryId, assignedBy: 'user' })
  expect(await queued()).toEqual([
    ['item', 'upsert', { content: 'Milk', source: 'text' }],
    ['item_category', 'upsert', filing(home)],
    ['item_category', 'upsert', filing(garden)],
  ])
  expect((await readQueue(db, NOW))?.ops[0]?.op.opId).toBe(opId)
  const { state } =
    (await db.get<{ state: Uint8Array }>(Sql`SELECT state FROM note_text_docs`)) ?? {}
  expect(new Uint8Array(state ?? [])).toEqual(initialNoteState({ title: '', body: 'Milk' }))
})

test('a note that was saved later keeps the time when it was written', async () => {
  await write(makeNote, { content: 'Milk', madeAt: '2026-03-01T09:00:00.5Z' })
  const madeAt = '2026-03-01T09:00:00.500000Z'
  expect(await savedNote()).toMatchObject({ created_at: madeAt, updated_at: NOW })
  expect((await readQueue(db, NOW))?.ops[0]?.op.clientUpdatedAt).toBe(madeAt)
})

test.each<[string, Partial<NewNote>, string]>([
  ['an empty note', { content: '' }, 'Write something or add a file first.'],
  ['a note with an invalid time', { madeAt: 'soon' }, '"soon" is not a time.'],
])('refuses %s and stores nothing', async (_case, given, message) => {
  await expect(write(makeNote, { content: ' ', ...given })).rejects.toThrow(message)
  expect(await savedNote()).toBeNull()
  expect(await queued()).toEqual([])
})

test.each([
  ['an unchanged note', 'skip', 'skipped', null],
  ['a changed note', 'skip', 'skipped', Sql`content = 'Oat milk'`],
  ['a deleted note', 'skip', 'skipped', Sql`deleted_at = ${quoteText(NOW)}`],
  ['an unchanged note', 'resume', 'skipped', null],
  ['a changed note', 'resume', 'refused', Sql`content = 'Oat milk'`],
  ['a deleted note', 'resume', 'refused', Sql`deleted_at = ${quoteText(NOW)}`],
] as const)('saving %s again with ifSaved "%s" is %s', async (_, ifSaved, end, change) => {
  const capture = () => write(captureNote, { id, content: 'Milk' }, ifSaved)
  expect(await capture()).toMatchObject({ id })
  if (change) await db.execute(Sql`UPDATE items SET ${change}`)
  const [before, operations] = [await savedNote(), await queued()]
  if (end === 'skipped') expect(await capture()).toBeNull()
  else await expect(capture()).rejects.toThrow('This saved note changed before')
  expect([await savedNote(), await queued()]).toEqual([before, operations])
})

test('a note can be pinned, removed from a fendle, deleted and restored', async () => {
  await write(makeNote, { id, content: 'Milk', fendles: [home] })
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  await write(setNotePinned, { noteId: id, isPinned: true })
  await write(setNotePinned, { noteId: id, isPinned: false })
  await write(removeNoteFromFendle, id, home)
  await write(deleteNotes, [id])
  expect(await queued()).toEqual([
    ['item', 'upsert', { pinnedAt: NOW }],
    ['item', 'upsert', { pinnedAt: null }],
    ['item_category', 'delete', { categoryId: home }],
    ['item', 'delete', {}],
  ])
  expect(await savedNote()).toMatchObject({ deleted_at: NOW, pinned_at: null })
  const filings = Sql`SELECT deleted_at FROM item_categories`
  expect(await db.getAll(filings)).toEqual([{ deleted_at: NOW }])
  const pin = write(setNotePinned, { noteId: id, isPinned: true })
  await expect(pin).rejects.toThrow('That note is no longer available.')

  await write(restoreNotes, [id])
  expect((await queued()).at(-1)).toEqual(['item', 'upsert', {}])
  expect(await savedNote()).toMatchObject({ deleted_at: null })
})
