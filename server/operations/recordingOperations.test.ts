import { newId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { minutesFromNow, noteOp, openTestAccount } from './testAccount'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

test.each([
  ['stays deleted when a change from before the deletion arrives', -5, false],
  ['comes back when it is changed after the deletion', 5, true],
])('a deleted recording %s', async (_what, minutes, isRestored) => {
  const anna = await openTestAccount(server)
  const [itemId, entityId] = [newId(), newId()]
  const recording = { entity: 'recording', entityId }
  const required = { itemId, recordedAt: minutesFromNow(-60) }
  const clientUpdatedAt = minutesFromNow(minutes)
  await anna.push(
    noteOp(itemId, { content: 'x', source: 'voice' }),
    { ...recording, payload: { ...required, durationMs: 1000 } },
    { ...recording, op: 'delete' },
    { ...recording, payload: { ...required, speakerNames: { a: 'Ida' } }, clientUpdatedAt },
  )
  const row = anna.rows.find(recordings, entityId)
  expect([row?.deleted_at === null, row?.duration_ms]).toEqual([isRestored, 1000])
})

test('keeps both names when two devices name different speakers', async () => {
  const anna = await openTestAccount(server)
  const [itemId, entityId] = [newId(), newId()]
  const required = { itemId, recordedAt: minutesFromNow(-60) }
  const named = (speaker: string, speakerNames: Record<string, string>) => ({
    entity: 'recording',
    entityId,
    payload: { ...required, speaker, speakerNames },
  })
  await anna.push(
    noteOp(itemId, { content: 'x', source: 'voice' }),
    { entity: 'recording', entityId, payload: required },
    named('a', { a: 'Ida' }),
    named('b', { b: 'Bo' }),
  )
  const names = () => anna.rows.find(recordings, entityId)?.speaker_names
  expect(names()).toBe('{"a":"Ida","b":"Bo"}')
  // Removes the name of speaker "a".
  await anna.push(named('a', {}))
  expect(names()).toBe('{"b":"Bo"}')
})
