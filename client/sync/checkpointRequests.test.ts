import { newId } from '@fendles/core/ids/recordId'
import { expect, onTestFinished, test } from 'vitest'
import { openTestLibrary } from '../database/testLibrary'
import { startTestSyncServer } from '../database/testSyncServer'
import { runWrite } from '../writes/runWrite'
import { limitCheckpointRequests } from './checkpointRequests'

test('uploads later changes although the server never responded to the request that follows an upload', async () => {
  const db = await openTestLibrary()
  const server = await startTestSyncServer()
  onTestFinished(async () => {
    await server.stop()
    await db.close()
  })
  const api = { baseUrl: '', getHeaders: async () => ({}) }
  const token = () => ({ endpoint: server.endpoint, token: 'test' })
  const { signal } = new AbortController()
  limitCheckpointRequests({ db, api, token, signal }, 100).start()
  let uploads = 0
  const connector = server.connector(async (engine) => {
    await (await engine.getNextCrudTransaction())?.complete()
    uploads++
  })
  const change = () =>
    runWrite(
      db,
      (ctx) => ctx.queue({ entity: 'item', entityId: newId(), op: 'upsert', payload: {} }),
      [],
    )

  server.ignoreNext('/write-checkpoint')
  await change()
  await db.powersync.connect(connector, { retryDelayMs: 10 })
  await expect.poll(server.hasIgnored).toBe(true)
  await change()
  await expect.poll(() => uploads).toBe(2)
})
