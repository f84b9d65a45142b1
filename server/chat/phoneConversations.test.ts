import { createConversations } from '@fendles/client/chat/createConversations'
import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { CHAT_QUEUE } from '@fendles/client/schema/unsentQuestions'
import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../operations/testAccount'
import { startTestServer } from '../testServer'
import { openTestProxy } from '../trust/testProxy'
import { testChatStreams } from './testChatStreams'
import { openTestConversation } from './testConversation'

const server = await startTestServer()

async function openPhone() {
  const anna = await openTestAccount(server)
  await anna.allowAi()
  await anna.push(noteOp(newId(), { content: 'The choir sings on Thursday', source: 'text' }))
  const proxy = await openTestProxy(server.url)
  const db = await openTestLibrary({ userId: anna.userId })
  const startApp = async () => {
    const conversations = createConversations({
      userId: anna.userId,
      db,
      streams: testChatStreams(proxy.url, anna),
      network: { isOnline: () => true, subscribe: () => () => {} },
      sendWritten: async () => {},
      onNews: () => {},
      onReport: () => {},
      onError: () => {},
    })
    await conversations.start()
    return conversations
  }
  const phone = {
    talk: await openTestConversation(anna),
    conversations: await startApp(),
    queue: () => readLibraryFact(db, CHAT_QUEUE),
    async restartApp() {
      await phone.conversations.stopAll()
      phone.conversations = await startApp()
    },
    breakConnection() {
      proxy.cut()
      proxy.restore()
    },
    async close() {
      await phone.conversations.stopAll()
      await db.close()
      proxy.close()
    },
  }
  return phone
}

test('answers each question exactly once, even if the connection breaks or the app restarts', async () => {
  const phone = await openPhone()
  const { talk } = phone
  const questions = Array.from({ length: 6 }, (_, n) => `When does the choir sing? (${n})`)
  for (const [n, content] of questions.entries()) {
    await phone.conversations.ask(talk.id, { content })
    // Cuts the connection at a different moment each time.
    await new Promise((resolve) => setTimeout(resolve, 90 * n))
    phone.breakConnection()
    if (n % 2 === 0) await phone.restartApp()
  }
  const left = () => {
    phone.conversations.wake()
    return phone.queue()
  }
  await expect.poll(left).toBe('')
  const isOver = async () => (await talk.messages()).every(({ status }) => status === 'complete')
  await expect.poll(isOver).toBe(true)
  const messages = await talk.messages()
  const asked = messages.filter(({ role }) => role === 'user').map(({ content }) => content)
  expect(asked).toEqual(questions)
  expect(messages).toHaveLength(2 * questions.length)
  await phone.close()
})

test('follows an answer to its end after the connection was lost', async () => {
  const phone = await openPhone()
  const { talk, conversations } = phone
  const turn = () => conversations.turnOf(talk.id)
  const stop = conversations.follow(talk.id, () => {})
  await conversations.ask(talk.id, { content: 'When does the choir sing?' })
  await expect.poll(() => turn()?.serverHasQuestion).toBe(true)
  phone.breakConnection()
  await expect.poll(() => turn()?.answer.status).toBe('done')
  const [, stored] = await talk.messages()
  expect(turn()?.answer).toMatchObject({ text: stored?.content, citations: stored?.citations })
  stop()
  await phone.close()
})
