import { askDecision } from '@fendles/app/base/frame/askDecision'
import { addRows, noteRow, rowTimes } from '@fendles/client/database/testRows'
import { openTestClient } from '@fendles/client/library/testClient'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { confirmDeleteRecordings } from './confirmDeleteRecordings'

vi.mock('@fendles/app/base/frame/appMessage')
vi.mock('@fendles/app/base/frame/askDecision', () => ({ askDecision: vi.fn() }))
vi.mock('@fendles/app/base/frame/navigation/leaveScreen', () => ({ leaveScreen: vi.fn() }))

test('deletes only the recording if the note received a subnote while the question was open', async () => {
  const client = await openTestClient()
  const id: NoteId = newId()
  const recordingId = newId()
  await addRows(client.db, notes, [noteRow({ id, content: '' })])
  await addRows(client.db, recordings, [{ id: recordingId, item_id: id, ...rowTimes }])
  const ask = async () => {
    await confirmDeleteRecordings(client, id, [recordingId])
    return vi.mocked(askDecision).mock.lastCall
  }
  const [question, confirm] = (await ask()) ?? []
  expect(question?.title).toBe('Delete this note?')
  await client.write(makeNote, { content: 'Bread', parentNoteId: id })
  expect((await ask())?.[0].title).toBe('Delete this recording?')

  confirm?.()
  const deleted = Sql`SELECT id FROM recordings WHERE deleted_at IS NOT NULL
    UNION ALL SELECT id FROM items WHERE deleted_at IS NOT NULL`
  await expect.poll(() => client.db.getAll(deleted)).toEqual([{ id: recordingId }])
  await client.close()
})
