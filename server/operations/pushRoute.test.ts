import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { expect, test } from 'vitest'
import { startTestServer } from '../testServer'
import { noteOp, openTestAccount } from './testAccount'

test('a field that nobody knows fails while developing; another version may send it', async () => {
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  const id = newId()
  const note = noteOp(id, { content: 'Soup', source: 'text', userId: newId() })
  await expect(anna.push(note)).rejects.toThrow('ops.0.payload.userId')

  server.context.settings.refuseUnknownFields = false
  expect(await anna.outcomes(note)).toEqual(['applied'])
  expect(anna.rows.find(notes, id)?.user_id).toBe(anna.userId)
  await server.stop()
})
