import { readNoteFendleMoveStatus } from '@fendles/client/reads/fendles/fendleMoves'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { fendlesOfNote } from '@fendles/client/writes/notes/noteFilings'
import { requestNoteFiling } from '@fendles/client/writes/notes/requestNoteFiling'
import { setNoteFendles } from '@fendles/client/writes/notes/setNoteFendles'
import { setNotePinned } from '@fendles/client/writes/notes/setNotePinned'
import { setNotesArchived } from '@fendles/client/writes/notes/setNotesStatus'
import { undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForSync } from './testSync'

const [note, home, garden, trips] = [newId(), newId(), newId(), newId()]

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  const times = { created_at: '2026', updated_at: '2026' }
  for (const id of [home, garden, trips]) {
    rows.insert(fendles, { id, name: id, user_id: anna.userId, ...times })
  }
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
  await phone.write(makeNote, { id: note, content: 'Paint', fendles: [home] })
  phone.connect()
  tablet.connect()
  await inStep()
})

afterEach(async () => {
  vi.restoreAllMocks()
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const move = async (device: TestDevice, ...to: FendleId[]) =>
  (await device.write(setNoteFendles, { noteId: note, fendles: to }))?.opId ?? ''

const inStep = () => waitForSync(server, phone, tablet)

test('doesn’t send a move that was undone before its upload', async () => {
  await phone.disconnect()
  const before = await tablet.rows()
  const opId = await move(phone, garden)
  expect(await phone.write(undoFendleMove, opId)).toEqual({ outcome: 'cancelled' })
  phone.connect()
  await inStep()
  expect(await phone.rows()).toEqual(before)

  // The phone still receives changes from other devices.
  await move(tablet, trips)
  await expect.poll(() => fendlesOfNote(phone.db, note)).toEqual([trips])
})

test('reverts a move that is undone during its upload', async () => {
  const realFetch = fetch
  let undo: unknown
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, options) => {
    const answer = await realFetch(url, options)
    const { receipt } = await readNoteFendleMoveStatus(phone.db, note)
    const isUpload = receipt !== null && String(url).endsWith(paths.sync.push)
    if (isUpload) undo ??= await phone.write(undoFendleMove, receipt.opId)
    return answer
  })
  await move(phone, garden)
  await expect.poll(() => undo).toMatchObject({ outcome: 'compensating' })
  await inStep()
  await expect.poll(() => fendlesOfNote(tablet.db, note)).toEqual([home])
  expect(await fendlesOfNote(phone.db, note)).toEqual([home])
})

test('reverts a move on every device if it is undone after its upload', async () => {
  const opId = await move(phone, garden, trips)
  await expect.poll(() => fendlesOfNote(tablet.db, note)).toHaveLength(2)
  await inStep()
  expect(await phone.write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
  await expect.poll(() => fendlesOfNote(tablet.db, note)).toEqual([home])
  await inStep()
})

test('reverts a move to a new fendle, even if another device has created one with the same name', async () => {
  await phone.disconnect()
  await tablet.write(createFendle, { name: 'Ideas', parentId: null })
  await expect.poll(tablet.unsent).toEqual([])
  const ideas = await phone.write(createFendle, { name: 'Ideas', parentId: null })
  const opId = await move(phone, ideas)
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  expect(await phone.write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
  await inStep()
  expect(await fendlesOfNote(tablet.db, note)).toEqual([home])
})

test('if two devices move a note to different fendles, tells the second where the note is now', async () => {
  await phone.disconnect()
  await move(tablet, garden)
  await expect.poll(tablet.unsent).toEqual([])
  const opId = await move(phone, trips)
  phone.connect()
  await expect.poll(() => fendlesOfNote(phone.db, note)).toEqual([garden])
  await inStep()
  const receipt = { opId, state: 'failed', fendlesChangedTo: [garden], after: [trips] }
  expect(await readNoteFendleMoveStatus(phone.db, note)).toMatchObject({ receipt })

  // The person chooses again, now knowing where the note is.
  await move(phone, trips)
  await expect.poll(() => fendlesOfNote(tablet.db, note)).toEqual([trips])
  await inStep()
})

test('pinning, filing, archiving or restoring a note doesn’t change when its text was written', async () => {
  const writtenAt = async ({ db }: TestDevice) =>
    (await readOnce(db, noteTextRead(note)))[0]?.writtenAt
  const before = await writtenAt(tablet)
  await phone.write(setNotePinned, { noteId: note, isPinned: true })
  await phone.write(setNotesArchived, [note], true)
  await phone.write(requestNoteFiling, { noteId: note })
  await move(phone, garden)
  await phone.write(deleteNotes, [note])
  await phone.write(restoreNotes, [note])
  await inStep()
  expect([await writtenAt(phone), await writtenAt(tablet)]).toEqual([before, before])

  await phone.write(changeNoteText, { noteId: note, content: 'Paint on Thursday' })
  expect(await writtenAt(phone)).not.toBe(before)
  await inStep()
  expect(await writtenAt(tablet)).not.toBe(before)
})
