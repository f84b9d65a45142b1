import { openTestClient } from '@fendles/client/library/testClient'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { onlineManager, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { api } from '../../base/api/api'
import { queryClient } from '../../base/library/queryClient'
import { fileAddressQuery, noteFilesQuery } from './fileAddress'

vi.mock('../../base/library/useClient')
vi.mock('../../base/api/api', () => ({
  api: { getNoteFiles: vi.fn(() => Promise.reject(new Error('No network.'))) },
}))

test('fails immediately while offline if only the server has a file', async () => {
  const client = await openTestClient()
  onlineManager.setOnline(false)
  // The viewer may already be running this query, to show the file's text.
  const stop = new QueryObserver(queryClient, noteFilesQuery(idFrom('note'))).subscribe(() => {})
  const file = {
    id: 'sea',
    noteId: idFrom<NoteId>('note'),
    kind: 'image',
    mime: 'image/jpeg',
    byteSize: 900,
  } as const
  const request = queryClient.fetchQuery(fileAddressQuery(client, file))
  await expect(request).rejects.toThrow('No network.')
  // At most one request from each query: retries would take several seconds.
  expect(vi.mocked(api.getNoteFiles).mock.calls.length).toBeLessThanOrEqual(2)
  stop()
  await client.close()
})
