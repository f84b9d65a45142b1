import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { readQueue } from '../../upload/readQueue'
import { deleteNotes, restoreNotes } from '../notes/deleteNotes'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write } from '../runWrite'
import { deleteRecordings, restoreRecordings } from './deleteRecordings'
import { nameSpeaker } from './nameSpeaker'
import { saveRecording } from './saveRecording'

const recordingId = newId()
const noteId = newId()
const recordedAt = '2026-03-02T09:00:00.000000Z'
let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
  await write(saveRecording, {
    recordingId,
    noteId,
    recordedAt,
    byteSize: 44,
    durationMs: 0,
    peaks: null,
    liveWords: 'none',
    liveWordsEndMs: null,
  })
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

async function queuedAfter(count: number) {
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  return ops.slice(count).map(({ op: { op, payload } }) => [op, payload])
}

test('a recording that was deleted and restored is still uploaded', async () => {
  const waiting = () => db.getAll(Sql`SELECT * FROM files_to_send`)
  const before = await waiting()
  const deleted = await write(deleteRecordings, [recordingId])
  expect(await waiting()).toEqual([])
  await write(restoreRecordings, deleted)
  expect(await waiting()).toEqual(before)
  expect(await db.getAll(Sql`SELECT deleted_at FROM recordings`)).toEqual([{ deleted_at: null }])
  expect(await queuedAfter(1)).toEqual([
    ['delete', {}],
    ['upsert', { itemId: noteId, recordedAt }],
  ])
})

test('a note that was deleted while recording stays deleted, but can still be restored', async () => {
  const note = await write(makeNote, { content: 'Soup' })
  await write(deleteNotes, [note.id])
  const recording = { recordingId: newId(), noteId: note.id, recordedAt, byteSize: 44 }
  const heard = { durationMs: 0, peaks: null, liveWords: 'none', liveWordsEndMs: null } as const
  await write(saveRecording, { ...recording, ...heard })

  const liveNotes = () => db.getAll(Sql`SELECT id FROM items WHERE deleted_at IS NULL`)
  expect(await liveNotes()).toEqual([])
  const { ops = [] } = (await readQueue(db, '')) ?? {}
  expect(ops.at(-1)?.op).toMatchObject({ entity: 'item', entityId: note.id, op: 'delete' })
  await write(restoreNotes, [note.id])
  expect(await liveNotes()).toEqual([{ id: note.id }])
})

test('names two speakers, and removes the name of one', async () => {
  const name = (speaker: string, called: string) =>
    write(nameSpeaker, { recordingId, speaker, name: called })
  await name('a', 'Ida')
  await name('b', 'Bo')
  await name('a', '')
  const names = await queuedAfter(1)
  expect(names).toEqual([
    ['upsert', { itemId: noteId, recordedAt, speakerNames: { a: 'Ida' }, speaker: 'a' }],
    ['upsert', { itemId: noteId, recordedAt, speakerNames: { a: 'Ida', b: 'Bo' }, speaker: 'b' }],
    ['upsert', { itemId: noteId, recordedAt, speakerNames: { b: 'Bo' }, speaker: 'a' }],
  ])
})
