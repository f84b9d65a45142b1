import { newId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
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

test('a change by a device that doesn’t know of a merge leaves the recording in the merged note', async () => {
  const anna = await openTestAccount(server)
  const [primary_item_id, candidate_item_id] = [await anna.note('Soup'), await anna.note('Bread')]
  const [recording, id] = [newId(), newId()]
  const payload = { itemId: candidate_item_id, recordedAt: minutesFromNow(-60) }
  const change = { entity: 'recording', entityId: recording, payload }
  await anna.push(change)
  const times = { created_at: minutesFromNow(0), updated_at: minutesFromNow(0) }
  const pair = { primary_item_id, candidate_item_id }
  anna.rows.insert(merge_suggestions, { id, ...pair, status: 'pending', ...times })
  await anna.push({ entity: 'merge_decision', entityId: id, payload: { status: 'accepted' } })
  await anna.push({ ...change, payload: { ...payload, speaker: 'a', speakerNames: { a: 'Ida' } } })
  expect(anna.rows.find(recordings, recording)?.item_id).toBe(primary_item_id)
})
