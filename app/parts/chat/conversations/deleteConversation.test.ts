import { chatApi } from '@fendles/app/base/api/chatApi'
import { readFactsWithPrefix, writeFact } from '@fendles/app/base/library/libraryFacts'
import { connectPhoneClient } from '@fendles/app/base/library/phoneClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { expect, onTestFinished, test, vi } from 'vitest'
import { finishDeletingConversations } from './deleteConversation'

vi.mock('@fendles/app/base/api/chatApi', () => ({ chatApi: { deleteThread: vi.fn() } }))

test('a deletion that fails doesn’t stop the others', async () => {
  const client = await openTestClient()
  onTestFinished(() => client.close())
  connectPhoneClient(client)
  for (const id of ['a', 'b']) await writeFact(`chat-leaving:${id}`, '1', client)
  vi.mocked(chatApi.deleteThread).mockRejectedValueOnce(new Error('Not now.'))
  finishDeletingConversations(client)
  const left = async () => [...(await readFactsWithPrefix('chat-leaving:', client)).keys()]
  await expect.poll(left).toEqual(['chat-leaving:a'])
})
