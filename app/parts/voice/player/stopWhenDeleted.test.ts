import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { addRows, noteRow, rowTimes } from '@fendles/client/database/testRows'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { createRecordingPlayer } from './createRecordingPlayer'
import { stopWhenDeleted } from './stopWhenDeleted'

test.each([
  ['note', 'items', 'walk', 'other'],
  ['recording', 'recordings', 'sea', 'wind'],
])(
  'stops playing when the %s is deleted, but not when another one is',
  async (_what, table, played, other) => {
    const db = await openTestLibrary()
    await addRows(db, notes, [noteRow({ id: 'walk' }), noteRow({ id: 'other' })])
    await addRows(db, recordings, [
      { id: 'sea', item_id: 'walk', ...rowTimes },
      { id: 'wind', item_id: 'walk', ...rowTimes },
    ])
    const sound = { load: async () => {}, play() {}, pause() {}, seek() {}, close: vi.fn() }
    const player = createRecordingPlayer({ openSound: () => sound, findSound: async (id) => id })
    const stop = stopWhenDeleted(player)({ db })
    player.play({
      noteId: idFrom('walk'),
      title: '',
      recordings: ['sea', 'wind'].map((id) => ({ id, durationMs: 9000 })),
    })
    await expect.poll(() => player.getSnapshot()?.phase).toBe('playing')

    const remove = (id: string) =>
      db.writeTransaction((tx) =>
        tx.execute(Sql`UPDATE ${quoteIdent(table)} SET deleted_at = '2026' WHERE id = ?`, [id]),
      )
    await remove(other)
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(sound.close).not.toHaveBeenCalled()
    await remove(played)
    await expect.poll(() => sound.close).toHaveBeenCalledOnce()
    stop()
    await db.close()
  },
)
