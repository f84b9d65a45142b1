import { createFetchTokenApi } from '@fendles/client/sync/syncTokens'
import { expect, test, vi } from 'vitest'
import { fetchForLibrary, getRetiredBuildSnapshot } from './retiredBuild'

test('marks the build as retired if a sync is refused with "identity_not_linked"', async () => {
  const refusal = () => Response.json({ error: 'identity_not_linked' }, { status: 403 })
  vi.stubGlobal('fetch', async () => refusal())
  const sync = createFetchTokenApi({
    baseUrl: 'https://fendles.test',
    getHeaders: async () => ({}),
    fetch: fetchForLibrary,
  })
  await expect(sync.fetchToken()).rejects.toMatchObject({ code: 'identity_not_linked' })
  expect(getRetiredBuildSnapshot()).toBe(true)
})
