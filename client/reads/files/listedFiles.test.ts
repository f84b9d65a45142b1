import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { attachments } from '@fendles/core/schema/noteTables'
import { expect, test } from 'vitest'
import { addRows, noteRow, waitingFileRow } from '../../database/testRows'
import { openTestClient } from '../../library/testClient'
import { files_to_send } from '../../schema/deviceTables'
import { readOnce } from '../makeRead'
import { unpackRowsOnce } from '../packedRead'
import { listedFilesRead } from './listedFiles'

test('lists each file of an existing note once, newest first', async () => {
  const { db, close } = await openTestClient()
  const at = (minute: number) => `2026-03-01T10:0${minute}:00.000000Z`
  await addRows(db, notes, [
    noteRow({ id: idFrom('n'), title: 'Boat', content: '![](fendles://attachment/in-text)' }),
    noteRow({ id: idFrom('gone'), deleted_at: at(0) }),
  ])
  await addRows(db, attachments, [
    { id: 'old', item_id: idFrom('n'), created_at: at(1) },
    { id: 'sent', item_id: idFrom('n'), created_at: at(3) },
    { id: 'in-text', item_id: idFrom('n'), created_at: at(2), display_inline: true },
    { id: 'deleted', item_id: idFrom('n'), created_at: at(2), deleted_at: at(4) },
    { id: 'of-gone', item_id: idFrom('gone'), created_at: at(2) },
    { id: 'removed-from-text', item_id: idFrom('n'), created_at: at(2), display_inline: true },
  ])
  await addRows(db, files_to_send, [
    waitingFileRow({ id: 'sent', item_id: idFrom('n'), created_at: at(3) }),
    waitingFileRow({ id: 'waits', item_id: idFrom('n'), created_at: at(5) }),
    waitingFileRow({ id: 'sound', item_id: idFrom('n'), belongs_to: 'recording' }),
  ])
  const read = async (withNotes: boolean) =>
    unpackRowsOnce(await readOnce(db, listedFilesRead({ withNotes })))
  const found = await read(true)
  expect(found.map(({ id, upload }) => [id, upload])).toEqual([
    ['waits', 'waiting'],
    ['sent', null],
    ['in-text', null],
    ['old', null],
  ])
  expect(found[0]?.note?.title).toBe('Boat')
  expect((await read(false))[0]?.note).toBeUndefined()
  await close()
})
