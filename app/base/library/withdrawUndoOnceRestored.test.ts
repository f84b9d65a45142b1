import { openTestClient } from '@fendles/client/library/testClient'
import { deleteNotes, restoreNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { notes } from '@fendles/core/schema/notes'
import { expect, test, vi } from 'vitest'
import { isOffered, showMessage } from '../frame/appMessage'
import { withdrawUndoOnceRestored } from './withdrawUndoOnceRestored'

vi.mock('@fendles/design/motion/haptics')
vi.mock('../reports/usageEvents')

test.each([
  ['a visible Undo message', false],
  ['an Undo message that returns after an error message', true],
])('withdraws %s once the notes have been restored in another way', async (_, isInterrupted) => {
  const client = await openTestClient()
  const [a, b] = [
    await client.write(makeNote, { content: 'a' }),
    await client.write(makeNote, { content: 'b' }),
  ]
  await client.write(deleteNotes, [a.id, b.id])
  const action = { label: 'Undo', onPress() {} }
  showMessage({ kind: 'receipt', text: 'Deleted 2 notes', action })
  expect(isOffered(action)).toBe(true)
  withdrawUndoOnceRestored(client, notes, [a.id, b.id])
  if (isInterrupted) showMessage({ kind: 'failure', text: 'Couldn’t save that' })

  await client.write(restoreNotes, [a.id])
  await client.write(restoreNotes, [b.id])
  // After `UNDO_WINDOW_MS`, the message would disappear by itself.
  const beforeItsEnd = { timeout: UNDO_WINDOW_MS / 2 }
  await expect.poll(() => isOffered(action), beforeItsEnd).toBe(false)
  await client.close()
})
