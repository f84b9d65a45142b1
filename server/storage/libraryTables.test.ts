import { noteRow } from '@fendles/client/database/testRows'
import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test } from 'vitest'
import { openTestDevice } from '../testDevice'
import { startTestServer } from '../testServer'
import { accountRows } from './accountRows'

test.each([
  [
    'a column was added',
    Sql`PRAGMA user_version = 0; DROP TRIGGER items_sync_insert; DROP TRIGGER items_sync_update;
    ALTER TABLE items DROP COLUMN due_all_day;
    UPDATE sync_log SET data = json_remove(data, '$.due_all_day') WHERE object_type = 'items'`,
  ],
  ['changes were logged', Sql`DROP TABLE sync_log; DROP TABLE sync_log_buckets`],
])('opens data from before %s and sends it to new devices', async (_what, undo) => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const { db } = server.context
  accountRows(db, anna.userId).insert(notes, noteRow({ id: newId(), user_id: anna.userId }))
  db.exec(undo)
  await server.restart()

  const phone = await openTestDevice(server, anna, 'phone')
  await phone.connect()
  await phone.db.powersync.waitForFirstSync()
  expect(await phone.db.getAll(Sql`SELECT due_all_day FROM items`)).toEqual([{ due_all_day: 0 }])
  await phone.close()
  await server.stop()
})
