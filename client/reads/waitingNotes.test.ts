import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { openTestLibrary } from '../database/testLibrary'
import { addRows, waitingFileRow } from '../database/testRows'
import { files_to_send, note_text_updates } from '../schema/deviceTables'
import { runWrite } from '../writes/runWrite'
import { readOnce } from './makeRead'
import { waitingNotesRead } from './waitingNotes'

test('a note waits for as long as anything of it does', async () => {
  const db = await openTestLibrary()
  const [edited, filed, fendle] = [newId(), newId(), newId()]
  await runWrite(
    db,
    async (ctx) => {
      await ctx.queue({ entity: 'item', entityId: edited, op: 'upsert', payload: {} })
      await ctx.queue({ entity: 'category', entityId: fendle, op: 'delete', payload: {} })
      const payload = { categoryId: fendle }
      await ctx.bulk(() =>
        ctx.queue({ entity: 'item_category', entityId: filed, op: 'upsert', payload }),
      )
    },
    [],
  )
  await addRows(db, note_text_updates, [
    { id: 'u', item_id: 'typed', update_bytes: new Uint8Array(), created_at: '2026' },
  ])
  await addRows(db, files_to_send, [
    waitingFileRow({ id: 'a', item_id: 'photographed' }),
    waitingFileRow({ id: 'b', item_id: 'given up', state: 'failed' }),
  ])
  const waiting = await readOnce(db, waitingNotesRead())
  expect(waiting.map(({ noteId }) => noteId).sort()).toEqual(
    [edited, filed, 'typed', 'photographed'].sort(),
  )
  await db.close()
})
