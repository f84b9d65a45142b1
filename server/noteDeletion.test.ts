import { linkRow, noteRow, rowTimes, thingRow } from '@fendles/client/database/testRows'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { runWrite } from '@fendles/client/writes/runWrite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { note_sources, thingLinks } from '@fendles/core/schema/noteTables'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'
import { waitForSync } from './testSync'

test('a device and the server agree on what is deleted and restored together with a note', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  const [trip, part, other] = [newId(), newId(), newId()]
  const [pack, call, old, tent, stove] = [newId(), newId(), newId(), newId(), newId()]
  const user_id = anna.userId
  rows.insert(notes, noteRow({ id: trip, user_id }))
  rows.insert(notes, noteRow({ id: part, user_id, parent_item_id: trip }))
  rows.insert(notes, noteRow({ id: other, user_id }))
  for (const id of [pack, call]) rows.insert(things, thingRow({ id }))
  const deleted_at = '2026-01-02T10:00:00.000000Z'
  rows.insert(things, thingRow({ id: old, deleted_at }))
  // Subtasks that were added on the task's page aren't in the note.
  rows.insert(things, thingRow({ id: tent, parent_entity_id: pack }))
  rows.insert(things, thingRow({ id: stove, parent_entity_id: pack, deleted_at }))
  for (const [note, task] of [
    [trip, pack],
    [trip, call],
    [other, call],
    [trip, old],
  ]) {
    rows.insert(thingLinks, linkRow(note ?? '', task ?? ''))
  }
  rows.insert(note_sources, { id: part, item_id: part, ...rowTimes })

  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  for (const device of [phone, tablet]) device.connect()
  await expect.poll(() => live(tablet)).toHaveLength(11)
  await expect.poll(() => live(phone)).toHaveLength(11)
  const before = await live(phone)

  const liveAfter = async (step: () => Promise<unknown>) => {
    await phone.disconnect()
    await step()
    const onPhone = await live(phone)
    phone.connect()
    await waitForSync(server, phone, tablet)
    expect(await live(tablet)).toEqual(onPhone)
    return onPhone
  }
  const remaining = await liveAfter(() => phone.write(deleteNotes, [trip]))
  expect(remaining).toEqual([other, call, `${other}/${call}`].toSorted())
  expect(await liveAfter(() => phone.write(restoreNotes, [trip]))).toEqual(before)

  // The task `call` is on both notes, so it is only deleted once both notes are deleted. Restoring
  // either note restores the task.
  await liveAfter(() => phone.write(deleteNotes, [trip]))
  expect(await liveAfter(() => phone.write(deleteNotes, [other]))).toEqual([])
  const withoutOther = before.filter((id) => !id.startsWith(other))
  expect(await liveAfter(() => phone.write(restoreNotes, [trip]))).toEqual(withoutOther)
  expect(await liveAfter(() => phone.write(restoreNotes, [other]))).toEqual(before)

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

test('a device whose clock is days behind can delete notes', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openTestDevice(server, anna, 'phone')
  phone.connect()
  const { id } = await phone.write(makeNote, { content: 'Milk' })
  await waitForSync(server, phone)
  const now = () => isoNow(new Date(Date.now() - 3 * DAY_MS))
  await runWrite(phone.db, deleteNotes, [[id]], { userId: anna.userId, now })
  await waitForSync(server, phone)
  expect(await live(phone)).toEqual([])
  await phone.close()
  await server.stop()
})

async function live({ db }: TestDevice): Promise<string[]> {
  const tables = ['items', 'entities', 'item_entities', 'note_sources']
  const found = await db.getAll<{ id: string }>(
    joinSql(
      tables.map((table) => Sql`SELECT id FROM ${quoteIdent(table)} WHERE deleted_at IS NULL`),
      ' UNION ALL ',
    ),
  )
  return found.map(({ id }) => id).toSorted()
}
