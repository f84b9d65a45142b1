import { ApiError } from '@fendles/app/base/api/ApiError'
import { api } from '@fendles/app/base/api/api'
import { network } from '@fendles/app/base/platform/network'
import { addRows, linkRow, noteRow, thingRow } from '@fendles/client/database/testRows'
import { openTestClient } from '@fendles/client/library/testClient'
import { pageTextPath } from '@fendles/core/files/filePaths'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test, vi } from 'vitest'
import { keepArticlesForOffline } from './keepArticlesForOffline'

vi.mock('@fendles/app/base/api/api', () => ({ api: { getSourceText: vi.fn() } }))
vi.mock('@fendles/app/base/frame/appLog', () => ({ appLog: {} }))
vi.mock('@fendles/app/base/platform/network', () => ({
  network: { subscribe: vi.fn(() => () => {}) },
}))

test('stores the texts of unread articles, even if an earlier download failed', async () => {
  const client = await openTestClient()
  const add = async (id: string, state: string | null) => {
    const page = { source_url: 'https://example.org', enrichment: '{}' }
    await addRows(client.db, notes, [noteRow({ id, ...page })])
    await addRows(client.db, things, [thingRow({ id: `${id} page`, kind: 'article_paper', state })])
    await addRows(client.db, thingLinks, [linkRow(id, `${id} page`)])
  }
  const isStored = async (id: string) =>
    (await client.files.size(pageTextPath(idFrom<NoteId>(id)))) !== null
  vi.mocked(api.getSourceText)
    .mockRejectedValueOnce(new TypeError('No network.'))
    .mockRejectedValueOnce(new ApiError('Not found.', 'http', 404))
    .mockResolvedValue({ text: 'Once upon a time' })
  await add('read', 'read')
  await add('lost', null)
  await add('unread', null)
  const status = { getSnapshot: () => ({ firstLoadComplete: true }), subscribe: () => () => {} }
  const stop = keepArticlesForOffline({ ...client, status } as unknown as typeof client)
  await expect.poll(() => vi.mocked(api.getSourceText).mock.calls).toEqual([['lost']])
  const [[onNetworkChange] = []] = vi.mocked(network.subscribe).mock.calls
  onNetworkChange?.()
  await expect.poll(() => isStored('unread')).toBe(true)
  await add('newer', null)
  await expect.poll(() => isStored('newer')).toBe(true)
  expect(await isStored('read')).toBe(false)
  stop()
  await client.close()
})
