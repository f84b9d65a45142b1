import { chatApi } from '@fendles/app/base/api/chatApi'
import { clearMessage, getMessageSnapshot } from '@fendles/app/base/frame/appMessage'
import { writeFact } from '@fendles/app/base/library/libraryFacts'
import { connectPhoneClient } from '@fendles/app/base/library/phoneClient'
import { readLibraryFactsWithPrefix } from '@fendles/client/database/libraryFactTable'
import { openTestClient } from '@fendles/client/library/testClient'
import { expect, onTestFinished, test, vi } from 'vitest'
import { deleteConversation, finishDeletingConversations } from './deleteConversation'

vi.mock('@fendles/app/base/api/chatApi', () => ({ chatApi: { deleteThread: vi.fn() } }))

test('a deletion that fails doesn’t stop the others', async () => {
  const client = await openTestClient()
  onTestFinished(() => client.close())
  connectPhoneClient(client)
  for (const id of ['a', 'b']) await writeFact(`chat-leaving:${id}`, '1', client)
  vi.mocked(chatApi.deleteThread).mockRejectedValueOnce(new Error('Not now.'))
  finishDeletingConversations(client)
  const left = async () => [
    ...(await readLibraryFactsWithPrefix(client.db, 'chat-leaving:')).keys(),
  ]
  await expect.poll(left).toEqual(['chat-leaving:a'])
})

test('a deletion that could still be undone is sent when the person signs out', async () => {
  const client = await openTestClient()
  onTestFinished(() => client.close())
  connectPhoneClient(client)
  const endJob = finishDeletingConversations(client)
  deleteConversation(client, 'c')
  expect(chatApi.deleteThread).not.toHaveBeenCalledWith('c')
  endJob()
  expect(chatApi.deleteThread).toHaveBeenCalledWith('c')
})

test('a deletion doesn’t seem to have failed if only the server’s response was lost', async () => {
  const client = await openTestClient()
  onTestFinished(() => client.close())
  connectPhoneClient(client)
  deleteConversation(client, 'd')
  vi.mocked(chatApi.deleteThread).mockRejectedValueOnce(new Error('Connection lost.'))
  clearMessage()
  await expect.poll(() => readLibraryFactsWithPrefix(client.db, 'chat-leaving:')).toEqual(new Map())
  expect(getMessageSnapshot()).toBeNull()
})
