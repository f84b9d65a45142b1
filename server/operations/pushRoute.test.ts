import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { expect, test } from 'vitest'
import { startTestServer } from '../testServer'
import { noteOp, openTestAccount } from './testAccount'

test('a push lets other requests run between long merges, and stops when the session ends', async () => {
  const server = await startTestServer()
  const anna = await openTestAccount(server)
  const ids = Array.from({ length: 10 }, newId)
  const textOf = (id: string) => `- [ ] item of ${id}\n`.repeat(300)
  await anna.push(...ids.map((id) => noteOp(id, { content: textOf(id), source: 'text' })))
  const replaceAll = (from: string, to: string) =>
    anna.push(
      ...ids.map((id) => {
        const contentBase = textOf(id)
        return noteOp(id, { content: contentBase.replaceAll(from, to), contentBase })
      }),
    )
  // A busy server may leave some notes for the next push.
  await expect
    .poll(async () =>
      (await replaceAll('item', 'thing')).every(({ result }) => result === 'applied'),
    )
    .toBe(true)

  const isTicked = (id = '') => anna.rows.find(notes, id)?.content.includes('[x] thing')
  const ticking = replaceAll('[ ]', '[x]')
  await expect.poll(() => isTicked(ids[0]), { interval: 1 }).toBe(true)
  server.context.sessions.endAllOf(anna.userId)
  await expect(ticking).rejects.toThrow('signed_out')
  expect(isTicked(ids.at(-1))).toBe(false)
  await server.stop()
})

test('refuses unknown fields only if the server is set to do so', async () => {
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
