import { openTestClient } from '@fendles/client/library/testClient'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { Sql } from '@fendles/core/schema/sql'
import { expect, test, vi } from 'vitest'
import { showMessage } from '../../base/frame/appMessage'
import { addPastedFiles } from './addNoteFiles'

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

const PASTED = {
  files: [{ name: 'us.png', type: 'image/png', data: '' }],
  fragment: {
    markdown: 'See pic1 here',
    images: [{ from: 4, to: 8, fileIndex: 0, fallback: 'Us' }],
    hasContent: true,
  },
  target: { spot: null, goOn() {} },
}

test('inserts pasted text even if there is no room for its picture and the note has been closed', async () => {
  const client = await openTestClient()
  const { id } = await client.write(makeNote, { content: 'Milk' })
  const paste = async () => {
    const adding = addPastedFiles(client, id, PASTED)
    const page = client.openNoteText(id)
    await expect.poll(() => page.getSnapshot().phase).toBe('ready')
    page.close()
    reading.fail()
    await adding
    return vi.mocked(showMessage).mock.lastCall?.[0].text
  }
  expect(await paste()).toBe('Couldn’t attach that image · there is no room left on this device')
  const words = () => client.db.get(Sql`SELECT content FROM items WHERE id = ?`, [id])
  await expect.poll(words).toEqual({ content: 'Milk\nSee Us here\n' })

  await client.write(deleteNotes, [id])
  expect(await paste()).toBe('Couldn’t paste that text')
  await client.close()
})
