import { openTestClient } from '@fendles/client/library/testClient'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { fileLink } from '@fendles/core/files/fileLinks'
import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { showMessage } from '../../base/frame/appMessage'
import { expectFilesOfNote, storeFilesOfNote } from './addNoteFiles'

vi.mock('../../base/frame/appLog')
vi.mock('../../base/frame/appMessage')
vi.mock('./askForFiles', () => ({}))
vi.mock('./fileAddress', () => ({}))
const reading = vi.hoisted(() => ({ fail: () => {} }))
vi.mock('../../base/platform/files/pastedSource', () => ({
  pastedSource: () =>
    new Promise((_, reject) => {
      reading.fail = () => reject(new Error('write failed: ENOSPC (No space left on device)'))
    }),
}))

test('if there is no room for a picture in pasted text, its caption takes its place', async () => {
  const client = await openTestClient()
  const id = newId()
  const pasted = `Milk\nSee ![Us](${fileLink(id)}) here`
  const note = await client.write(makeNote, { content: pasted })
  const editor = client.openNoteText(note.id)
  await expect.poll(() => editor.getSnapshot().phase).toBe('ready')
  const waiting = () => client.db.getAll(Sql`SELECT id FROM files_to_send`)
  const picture = { id, name: 'us.png', type: 'image/png', data: '' }
  await expectFilesOfNote(client, note.id, [picture])
  expect(await waiting()).toEqual([{ id }])
  const storing = storeFilesOfNote(client, note.id, [picture])
  editor.close()
  reading.fail()
  await storing
  expect(vi.mocked(showMessage).mock.lastCall?.[0].text).toBe(
    'Couldn’t attach that image · there is no room left on this device',
  )
  const words = () => client.db.get(Sql`SELECT content FROM items WHERE id = ?`, [note.id])
  await expect.poll(words).toEqual({ content: 'Milk\nSee Us here' })
  expect(await waiting()).toEqual([])
  await client.close()
})
