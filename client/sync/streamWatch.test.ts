import { Sql } from '@fendles/core/schema/sql'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestLibrary } from '../database/testLibrary'
import { rowTimes } from '../database/testRows'
import { startTestSyncServer } from '../database/testSyncServer'
import { createStreamWatch } from './streamWatch'

test('leaves a connection alone while there is nothing new, but reconnects if it no longer delivers changes', async () => {
  const db = await openTestLibrary()
  const server = await startTestSyncServer()
  const connect = vi.fn(() => void db.powersync.connect(server.connector()))
  let requestCount = 0
  const ask: typeof fetch = (address, options) => {
    requestCount++
    return fetch(address, options)
  }
  const ending = new AbortController()
  const watch = createStreamWatch({
    db,
    api: { baseUrl: '', getHeaders: async () => ({}), fetch: ask },
    network: { isOnline: () => true, subscribe: () => () => {} },
    signal: ending.signal,
    token: () => ({ endpoint: server.endpoint, token: 'test' }),
    reconnect: connect,
    pace: { roundMs: 100, timeoutMs: 5000 },
  })
  onTestFinished(async () => {
    ending.abort()
    await watch.stop()
    await db.close()
    await server.stop()
  })
  connect()
  watch.start()
  await expect.poll(() => requestCount).toBeGreaterThan(3)
  expect(connect).toHaveBeenCalledOnce()

  server.fallSilent()
  server.put('categories', {
    id: 'soups',
    user_id: 'me',
    name: 'Soups',
    sort_order: 0,
    ...rowTimes,
  })
  const fendleNames = () => db.getAll(Sql`SELECT name FROM categories`)
  await expect.poll(fendleNames).toEqual([{ name: 'Soups' }])
})
