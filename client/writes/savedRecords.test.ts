import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import * as Y from 'yjs'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { addRows, noteRow } from '../database/testRows'
import { readQueue } from '../upload/readQueue'
import { deleteSmartFendle, saveSmartFendle, undoSmartFendleChange } from './fendles/smartFendles'
import { saveNoteLook } from './notes/saveNoteLook'
import { runWrite, type Write } from './runWrite'
import { saveAccountLayout } from './saveAccountLayout'

const NOW = '2026-03-02T10:00:00.000000Z'
const A_MOMENT_LATER = '2026-03-02T10:00:00.001000Z'
let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER, now: () => NOW })

async function queued() {
  const ops = (await readQueue(db, NOW))?.ops ?? []
  return ops.map(({ op }) => ({ payload: op.payload, at: op.clientUpdatedAt }))
}

test('if a smart fendle is saved twice at the same moment, the second save counts as later', async () => {
  const id = await write(saveSmartFendle, { name: ' Soups ', filters: { text: 'soup' } })
  await write(saveSmartFendle, { id, name: 'Soup', filters: { hasOpenTask: true } })
  expect(await queued()).toEqual([
    { payload: { name: 'Soups', filters: { text: 'soup' } }, at: NOW },
    { payload: { name: 'Soup', filters: { hasOpenTask: true } }, at: A_MOMENT_LATER },
  ])
  const row = await db.get(Sql`SELECT name, filters FROM smart_fendles`)
  expect(row).toEqual({ name: 'Soup', filters: '{"hasOpenTask":true}' })
  await write(deleteSmartFendle, id)
  await expect(write(deleteSmartFendle, id)).rejects.toThrow('no longer available')
})

test('undo restores a smart fendle that was deleted or edited, but fails if it has changed since', async () => {
  const [soups, stews] = ['Soups', 'Stews'].map((name) => ({ name, filters: { text: name } }))
  if (!soups || !stews) expect.unreachable()
  const id = await write(saveSmartFendle, soups)
  await write(deleteSmartFendle, id)
  await write(undoSmartFendleChange, { id, before: soups, after: null })
  await write(saveSmartFendle, { id, ...stews })
  const row = () => db.get(Sql`SELECT id, name, deleted_at AS gone FROM smart_fendles`)
  expect(await row()).toEqual({ id, name: 'Stews', gone: null })
  const edited = { id, before: soups, after: { ...soups, name: 'Broths' } }
  await expect(write(undoSmartFendleChange, edited)).rejects.toThrow('changed since')
  await write(undoSmartFendleChange, { id, before: soups, after: stews })
  expect(await row()).toEqual({ id, name: 'Soups', gone: null })
})

test('replaces a saved layout, and refuses one that is too large or invalid', async () => {
  await write(saveAccountLayout, { name: 'home', value: { order: [1] } })
  await write(saveAccountLayout, { name: 'home', value: { order: [2] } })
  expect(await db.getAll(Sql`SELECT value, created_at FROM account_layouts`)).toEqual([
    { value: '{"order":[2]}', created_at: NOW },
  ])
  const save = (value: Record<string, unknown>) => write(saveAccountLayout, { name: 'home', value })
  const frame = '{"x":""}'.length
  await save({ x: 'é'.repeat((64 * 1024 - frame) / 2) })
  await expect(save({ x: 'é'.repeat((64 * 1024 - frame) / 2 + 1) })).rejects.toThrow('too large')
  await expect(save({ 'a\0': 1 })).rejects.toThrow('NUL')
  await expect(write(saveAccountLayout, { name: 'My home', value: {} })).rejects.toThrow('layout')
})

test('queues one operation for what a person has seen of a note, however often they look at it', async () => {
  const noteId = newId()
  await addRows(db, notes, [noteRow({ id: noteId })])
  const document = new Y.Doc()
  const look = () => write(saveNoteLook, { noteId, state: Y.encodeStateAsUpdate(document) })
  document.getText('text').insert(0, 'Milk')
  await look()
  await look()
  document.getText('text').delete(0, 1)
  await look()
  const row = await db.get(Sql`SELECT state, looked_at AS lookedAt FROM note_looks`)
  expect(await queued()).toEqual([{ payload: row, at: A_MOMENT_LATER }])
  const nonsense = { noteId, state: new Uint8Array([9, 9, 9]) }
  await expect(write(saveNoteLook, nonsense)).rejects.toThrow('not a note’s document')
})
