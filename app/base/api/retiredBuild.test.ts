import { createFetchTokenApi } from '@fendles/client/sync/syncTokens'
import { expect, test, vi } from 'vitest'
import { fetchForLibrary, getRetiredBuildSnapshot } from './retiredBuild'

const sync = createFetchTokenApi({
  baseUrl: 'https://fendles.test',
  getHeaders: async () => ({}),
  fetch: fetchForLibrary,
})

test('marks the build as retired if a sync is refused with "identity_not_linked"', async () => {
  const refusal = () => Response.json({ error: 'identity_not_linked' }, { status: 403 })
  vi.stubGlobal('fetch', async () => refusal())
  await expect(sync.fetchToken()).rejects.toMatchObject({ code: 'identity_not_linked' })
  expect(getRetiredBuildSnapshot()).toBe(true)
})

test('takes a hotel’s sign-in page for a missing connection', async () => {
  const headers = { 'content-type': 'text/html; charset=utf-8' }
  vi.stubGlobal('fetch', async () => new Response('<html>', { headers }))
  await expect(sync.fetchToken()).rejects.toThrow(TypeError)
})
