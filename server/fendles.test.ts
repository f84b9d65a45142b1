import { waitForQueue } from '@fendles/client/database/waitForQueue'
import { childFendleCountsRead } from '@fendles/client/reads/fendles/fendleCounts'
import { deletedFendlesRead } from '@fendles/client/reads/fendles/fendleDeletes'
import { readOnce } from '@fendles/client/reads/makeRead'
import { createFendle } from '@fendles/client/writes/fendles/createFendle'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import { renameFendle } from '@fendles/client/writes/fendles/editFendle'
import { moveFendle } from '@fendles/client/writes/fendles/moveFendle'
import {
  type RestoreOnServer,
  restoreDeletedFendle,
} from '@fendles/client/writes/fendles/restoreDeletedFendle'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { setNoteFendles } from '@fendles/client/writes/notes/setNoteFendles'
import { buildFendleTree, fendlePathLabel } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForSync } from './testSync'
import { openTestProxy } from './trust/testProxy'

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice
const ids = {
  Trips: idFrom<FendleId>(''),
  Ideas: idFrom<FendleId>(''),
  'Ideas in Trips': '',
  Rome: idFrom<FendleId>(''),
}
const [boat, bag] = [newId(), newId()]

beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  phone = await openTestDevice(server, anna, 'phone')
  tablet = await openTestDevice(server, anna, 'tablet')
  phone.connect()
  tablet.connect()
  await phone.db.powersync.waitForFirstSync()
  const make = (name: string, parentId: FendleId | null) =>
    phone.write(createFendle, { name, parentId })
  ids.Trips = await make('Trips', null)
  ids.Ideas = await make('Ideas', null)
  ids['Ideas in Trips'] = await make('Ideas', ids.Trips)
  ids.Rome = await make('Rome', ids.Trips)
  await phone.write(makeNote, { id: boat, content: 'Boat', fendles: [ids.Trips] })
  await phone.write(makeNote, { id: bag, content: 'Bag', fendles: [ids.Trips, ids.Ideas] })
  await syncBoth()
})

afterEach(async () => {
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const syncBoth = () => waitForSync(server, phone, tablet)

async function notesByFendle({ db }: TestDevice): Promise<Record<string, string>> {
  const rows = await db.getAll<{
    id: FendleId
    name: string
    parentId: FendleId | null
    notes: string
  }>(
    Sql`SELECT c.id, c.name, c.parent_id AS parentId, ifnull((
      SELECT group_concat(i.content, ', ' ORDER BY i.content) FROM item_categories ic
      JOIN items i ON i.id = ic.item_id WHERE ic.category_id = c.id AND ic.deleted_at IS NULL), '') AS notes
    FROM categories c WHERE c.deleted_at IS NULL ORDER BY c.name, c.id`,
  )
  const tree = buildFendleTree(rows)
  return Object.fromEntries(rows.map((row) => [fendlePathLabel(tree, row.id), row.notes]))
}

async function topCounts({ db }: TestDevice): Promise<Record<string, number | null>> {
  const fendles = await readOnce(db, childFendleCountsRead(null))
  return Object.fromEntries(fendles.map(({ name, noteCount }) => [name, noteCount]))
}

const restoreOnServer: RestoreOnServer = async (fendleId, body) => {
  const answer = await anna.ask(paths.fendle.restore(fendleId), { method: 'POST', body })
  if (!answer.ok) throw new Error(JSON.stringify(await answer.json()))
}

const putBack = ({ db, write }: TestDevice, fendleId: FendleId) => {
  const send = (opIds?: string[]) => waitForQueue(db, opIds)
  return restoreDeletedFendle({ db, write, send }, fendleId, restoreOnServer)
}

const BEFORE = {
  Ideas: 'Bag',
  Inbox: '',
  Trips: 'Bag, Boat',
  'Trips › Ideas': '',
  'Trips › Rome': '',
}
const AFTER = { Ideas: 'Bag', Inbox: 'Boat', 'Ideas (Trips)': '', Rome: '' }

test('restoring a deleted fendle brings it back exactly as it was, on every device', async () => {
  expect(await notesByFendle(tablet)).toEqual(BEFORE)
  const filedAt = () =>
    tablet.db.getAll(
      Sql`SELECT item_id, created_at FROM item_categories WHERE category_id = ? ORDER BY item_id`,
      [ids.Trips],
    )
  const filedBefore = await filedAt()
  await phone.write(deleteFendle, ids.Trips)
  expect(await notesByFendle(phone)).toEqual(AFTER)
  await syncBoth()
  expect(await notesByFendle(tablet)).toEqual(AFTER)
  await expect
    .poll(() => topCounts(tablet))
    .toEqual({ Inbox: 1, Ideas: 1, Rome: 0, 'Ideas (Trips)': 0 })
  expect(await readOnce(phone.db, deletedFendlesRead())).toMatchObject([{ name: 'Trips' }])

  await putBack(phone, ids.Trips)
  expect(await notesByFendle(phone)).toEqual(BEFORE)
  await syncBoth()
  expect(await notesByFendle(tablet)).toEqual(BEFORE)
  // If these times had changed, Home would show the notes as newly filed.
  expect(await filedAt()).toEqual(filedBefore)
  expect(await readOnce(phone.db, deletedFendlesRead())).toEqual([])
  await expect(putBack(phone, ids.Trips)).rejects.toThrow('fendle-back')
})

test('a restored fendle also gets notes back that the device didn’t know when it deleted the fendle', async () => {
  await phone.disconnect()
  await tablet.write(makeNote, { content: 'Anchor', fendles: [ids.Trips] })
  await expect.poll(tablet.unsent).toEqual([])
  await tablet.disconnect()
  await phone.write(deleteFendle, ids.Trips)
  await tablet.write(makeNote, { content: 'Compass', fendles: [ids.Trips] })
  const { id: moved } = await tablet.write(makeNote, { content: 'Tent', fendles: [ids.Trips] })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  await syncBoth()
  const inbox = 'Anchor, Boat, Compass, Tent'
  expect(await notesByFendle(phone)).toEqual({ ...AFTER, Inbox: inbox })

  await tablet.write(setNoteFendles, { noteId: moved, fendles: [ids.Ideas] })
  await syncBoth()
  await putBack(phone, ids.Trips)
  await syncBoth()
  const trips = 'Anchor, Bag, Boat, Compass'
  const after = { ...BEFORE, Ideas: 'Bag, Tent', Trips: trips }
  for (const device of [phone, tablet]) expect(await notesByFendle(device)).toEqual(after)
})

test('a restored fendle doesn’t disappear again if the news of its deletion arrives late', async () => {
  const proxy = await openTestProxy(server.url)
  const slow = await openTestDevice({ folder: server.folder, url: proxy.url }, anna, 'slow')
  slow.connect()
  await waitForSync(server, slow, tablet)
  await slow.db.execute(Sql`CREATE TABLE seen_deleted (id TEXT)`)
  const deliverNews = proxy.holdNews()
  await slow.write(deleteFendle, ids.Trips)
  // PowerSync stores a huge placeholder here until the server has confirmed the upload.
  const isUploaded = Sql`SELECT 1 FROM ps_kv WHERE key = 'target_checkpoint_request_id'
    AND CAST(value AS INTEGER) < 9223372036854775807`
  await expect.poll(() => slow.db.get(isUploaded)).not.toBeNull()

  await putBack(slow, ids.Trips)
  await slow.db.execute(Sql`CREATE TRIGGER see_deleted AFTER UPDATE ON categories
    WHEN new.deleted_at IS NOT NULL BEGIN INSERT INTO seen_deleted VALUES (new.id); END`)
  deliverNews()
  await waitForSync(server, slow, tablet)
  expect(await slow.db.getAll(Sql`SELECT id FROM seen_deleted`)).toEqual([])
  expect(await notesByFendle(slow)).toEqual(BEFORE)
  await slow.close()
  proxy.close()
})

test('a deletion that is undone before it was sent leaves no trace', async () => {
  await phone.disconnect()
  const before = await tablet.rows()
  await phone.write(deleteFendle, ids.Trips)
  await putBack(phone, ids.Trips)
  expect(await notesByFendle(phone)).toEqual(BEFORE)
  expect(await phone.unsent()).toEqual([])
  phone.connect()
  await syncBoth()
  await expect.poll(() => phone.rows()).toEqual(before)
})

test('restores a deleted fendle after a child was renamed, but not after a child was moved elsewhere', async () => {
  await phone.write(deleteFendle, ids.Trips)
  await syncBoth()
  await tablet.write(moveFendle, { fendleId: ids.Rome, parentId: ids.Ideas })
  await syncBoth()
  await expect(putBack(phone, ids.Trips)).rejects.toThrow('child-moved')
  await tablet.write(moveFendle, { fendleId: ids.Rome, parentId: null })
  await tablet.write(renameFendle, { fendleId: idFrom(ids['Ideas in Trips']), name: 'Plans' })
  await syncBoth()
  await putBack(phone, ids.Trips)
  await syncBoth()
  expect(Object.keys(await notesByFendle(tablet))).toContain('Trips › Plans')
})

test('a fendle stays where it was moved if an offline device then deletes its old parent', async () => {
  await tablet.disconnect()
  await phone.write(moveFendle, { fendleId: ids.Rome, parentId: ids.Ideas })
  await expect.poll(phone.unsent).toEqual([])
  await tablet.write(deleteFendle, ids.Trips)
  tablet.connect()
  await syncBoth()
  expect(Object.keys(await notesByFendle(tablet))).toEqual([
    'Ideas',
    'Ideas (Trips)',
    'Inbox',
    'Ideas › Rome',
  ])
})

test('two offline devices that move fendles into each other create no cycle', async () => {
  const { Trips, Ideas } = ids
  await Promise.all([phone.disconnect(), tablet.disconnect()])
  await phone.write(moveFendle, { fendleId: Trips, parentId: Ideas })
  await tablet.write(moveFendle, { fendleId: Ideas, parentId: ids.Rome })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  await syncBoth()
  expect(await notesByFendle(tablet)).toMatchObject({ Ideas: 'Bag', 'Ideas › Trips': 'Bag, Boat' })
  const circles = await tablet.db.getAll(
    Sql`SELECT 1 FROM categories a JOIN categories b ON b.parent_id = a.id AND a.parent_id = b.id`,
  )
  expect(circles).toEqual([])
})
