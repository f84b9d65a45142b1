import { displayMessages } from '@fendles/core/chat/displayMessage'
import { parseChatQueue, serializeChatQueue } from '@fendles/core/chat/sendQueue'
import { newId } from '@fendles/core/ids/recordId'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { CHAT_QUEUE } from '../schema/unsentQuestions'
import { type Conversations, createConversations } from './createConversations'
import { openTestChatServer } from './testChatServer'

let db: TestLibrary
let server: ReturnType<typeof openTestChatServer>
let conversations: Conversations
const garden = newId()
const choir = newId()

beforeEach(async () => {
  db = await openTestLibrary()
  server = openTestChatServer()
  conversations = await startApp()
})
afterEach(async () => {
  await conversations.stopAll()
  await db.close()
})

async function startApp(): Promise<Conversations> {
  const started = createConversations({
    userId: TEST_USER,
    db,
    streams: server.streams,
    network: server.network,
    sendWritten: async () => {},
    onNews: () => {},
    onReport: () => {},
    onError: (_context, error) => {
      throw error
    },
  })
  await started.start()
  return started
}

const ask = (threadId: string, content: string) => conversations.ask(threadId, { content })
const queue = async () => parseChatQueue(await readLibraryFact(db, CHAT_QUEUE))
const waiting = async () => (await queue()).map(({ content }) => content)
const failures = async () => (await queue()).map(({ failureReason }) => failureReason)

const delta = (text: string): ChatStreamEvent => ({ type: 'delta', text })
const done: ChatStreamEvent = { type: 'done', messageId: '' }

/** The current question and its answer, without questions that are waiting or have failed. */
const shown = (threadId: string) =>
  displayMessages([], conversations.turnOf(threadId)).map(({ content }) => content)

test('shows a question immediately, and removes it from the queue when the server has it', async () => {
  const stop = conversations.follow(garden, () => {})
  const asked = ask(garden, 'When do I prune?')
  await expect.poll(() => shown(garden)).toEqual(['When do I prune?', ''])
  await asked
  await expect.poll(waiting).toEqual([])
  server.say('When do I prune?', delta('In '), delta('March'), done)
  expect(shown(garden)).toEqual(['When do I prune?', 'In March'])
  stop()
})

test('questions asked offline are each sent once and in order, even if the app was killed', async () => {
  server.setOnline(false)
  await ask(garden, 'one')
  await ask(choir, 'two')
  await ask(garden, 'three')
  expect(shown(garden)).toEqual([])
  const [first] = await queue()
  await conversations.stopAll()

  // The first question had already reached the server, but the app was killed before removing it from the queue.
  server.setOnline(true)
  if (!first) throw new Error('The queue should have a question.')
  const sent = { content: 'one', clientRequestId: first.id }
  const ended = new AbortController()
  const lost = server.streams.open(garden, sent, { signal: ended.signal, onEvent: () => {} })
  ended.abort()
  await expect(lost).rejects.toThrow()

  conversations = await startApp()
  await expect.poll(waiting).toEqual([])
  expect(server.asked()).toEqual(['one', 'two', 'three'])
})

test('sends the next question in an open conversation only after the previous answer has ended', async () => {
  const stop = conversations.follow(garden, () => {})
  await ask(garden, 'one')
  await expect.poll(waiting).toEqual([])
  await ask(garden, 'two')
  await ask(choir, 'elsewhere')
  await expect.poll(waiting).toEqual(['two'])
  expect(server.asked()).toEqual(['one', 'elsewhere'])
  server.say('one', done)
  await expect.poll(server.asked).toEqual(['one', 'elsewhere', 'two'])

  await ask(garden, 'three')
  stop()
  await expect.poll(server.asked).toEqual(['one', 'elsewhere', 'two', 'three'])
})

test('sending a question to an unreachable server doesn’t count as a failed attempt', async () => {
  for (const trouble of [{ kind: 'network' }, { kind: 'http', status: 503 }]) {
    server.failWith(trouble)
    await ask(garden, `asked with ${JSON.stringify(trouble)}`)
    for (let tries = 0; tries < 6; tries++) {
      conversations.wake()
      await new Promise((resolve) => setTimeout(resolve, 10))
    }
  }
  expect(await queue()).toMatchObject([{ attempts: 0 }, { attempts: 0 }])
  server.failWith(null)
  conversations.wake()
  await expect.poll(waiting).toEqual([])
})

test('stops retrying a question that makes the server fail, but keeps the question', async () => {
  server.failWith({ kind: 'http', status: 500 })
  await ask(garden, 'one')
  await expect
    .poll(() => {
      conversations.wake()
      return failures()
    })
    .toEqual(['attempts'])
  server.failWith(null)
  const [left] = await queue()
  await conversations.sendAgain(left?.id ?? '')
  await expect.poll(waiting).toEqual([])
})

test.each([
  [404, 'thread_gone', { error: 'not_found' }],
  [403, 'ai_off', { error: 'ai_consent_required' }],
  [400, 'refused', undefined],
])(
  'a question refused with status %d is kept, with "%s" as the reason',
  async (status, reason, body) => {
    server.failWith({ kind: 'http', status, body })
    await ask(garden, 'one')
    await expect.poll(failures).toEqual([reason])
    expect(shown(garden)).toEqual([])
  },
)

test.each([
  ['before the server receives it', false],
  ['before the server can confirm it', true],
])(
  'keeps a question that is stopped %s, and asks it only once if it is sent again',
  async (_when, isReceived) => {
    const { open } = server.streams
    server.streams.open = async (threadId, question, listening) => {
      if (isReceived) await open(threadId, question, { ...listening, onEvent: () => {} })
      else await new Promise(() => {})
    }
    await ask(garden, 'one')
    const id = conversations.turnOf(garden)?.id ?? ''
    await expect.poll(server.asked).toEqual(isReceived ? ['one'] : [])
    conversations.stop(garden)
    await expect.poll(failures).toEqual(['stopped'])
    expect(server.stopped).toEqual([id])

    server.streams.open = open
    await conversations.sendAgain(id)
    await expect.poll(waiting).toEqual([])
    expect(server.asked()).toEqual(['one'])
  },
)

test('an answer continues after a lost connection, without losing visible text', async () => {
  const visibleTexts: string[] = []
  const stop = conversations.follow(garden, () => visibleTexts.push(shown(garden)[1] ?? ''))
  await ask(garden, 'one')
  await expect.poll(server.asked).toEqual(['one'])
  server.say('one', delta('In March, '))
  server.cut()
  await expect.poll(() => conversations.turnOf(garden)?.answer.status).toBe('reconnecting')
  server.say('one', delta('or later'))
  await expect.poll(() => shown(garden)[1]).toBe('In March, or later')

  server.setOnline(false)
  server.cut()
  server.say('one', delta('.'), done)
  server.setOnline(true)
  await expect.poll(() => conversations.turnOf(garden)?.answer.status).toBe('done')
  expect(shown(garden)[1]).toBe('In March, or later.')
  const lengths = visibleTexts.map((text) => text.length)
  expect(lengths).toEqual(lengths.toSorted((a, b) => a - b))
  stop()
})

test('returning to a conversation shows what was answered in the meantime', async () => {
  const stop = conversations.follow(garden, () => {})
  await ask(garden, 'one')
  await expect.poll(server.asked).toEqual(['one'])
  server.say('one', delta('In '))
  stop()
  await expect.poll(server.listening).toBe(0)
  server.say('one', delta('March'), done)
  expect(shown(garden)).toEqual(['one', 'In '])
  conversations.follow(garden, () => {})()
  await expect.poll(() => shown(garden)).toEqual(['one', 'In March'])
})

test('a question with a file isn’t queued, and keeps its id and conversation when it is sent again', async () => {
  const attachment = { kind: 'text', name: 'list.txt', text: 'Milk' } as const
  server.failWith({ kind: 'network' })
  const question = { content: 'What is missing?', attachment }
  expect(await conversations.askWithFile(garden, question)).toMatchObject({ ok: false })
  expect([...(await queue()), ...shown(garden)]).toEqual([])
  const id = await idOfLostRequest()
  server.failWith(null)
  const threadId = conversations.threadOfFile(attachment) ?? newId()
  expect(await conversations.askWithFile(threadId, question)).toEqual({ ok: true })
  expect(server.turnIds()).toEqual([id])

  /** Sends the question while the server is unreachable, and returns the id it was sent with. */
  async function idOfLostRequest(): Promise<string> {
    const { open } = server.streams
    const { promise, resolve } = Promise.withResolvers<string>()
    server.streams.open = async (_threadId, { clientRequestId }) => {
      resolve(clientRequestId)
      throw { kind: 'network' }
    }
    await conversations.askWithFile(garden, question)
    server.streams.open = open
    return promise
  }
})

test('a question with a file can start another conversation after its conversation was deleted', async () => {
  const attachment = { kind: 'text', name: 'list.txt', text: 'Milk' } as const
  server.failWith({ kind: 'http', status: 404 })
  await conversations.askWithFile(garden, { content: 'What is missing?', attachment })
  expect(conversations.threadOfFile(attachment)).toBeNull()
})

test('a question with a file counts as a new one if it was edited after the connection broke', async () => {
  const attachment = { kind: 'text', name: 'list.txt', text: 'Milk' } as const
  const { open } = server.streams
  server.streams.open = async (threadId, question, listening) => {
    void open(threadId, question, { ...listening, onEvent: () => {} }).catch(() => {})
    throw { kind: 'network' }
  }
  await conversations.askWithFile(garden, { content: 'What is missing?', attachment })
  server.streams.open = open
  await conversations.askWithFile(garden, { content: 'What is in it?', attachment })
  expect(server.asked()).toEqual(['What is missing?', 'What is in it?'])
})

test('a question whose file is still being uploaded isn’t cancelled by the next question', async () => {
  const { open } = server.streams
  const uploaded = Promise.withResolvers<void>()
  server.streams.open = async (threadId, question, listening) => {
    if (question.attachment) await uploaded.promise
    await open(threadId, question, listening)
  }
  const attachment = { kind: 'text', name: 'list.txt', text: 'Milk' } as const
  const asked = conversations.askWithFile(garden, { content: 'with a file', attachment })
  await ask(garden, 'next')
  uploaded.resolve()
  await expect.poll(server.asked).toEqual(['with a file', 'next'])
  expect(await asked).toEqual({ ok: true })
})

test('doesn’t automatically send a question that has waited for a day', async () => {
  server.setOnline(false)
  await ask(garden, 'old')
  await ask(garden, 'new')
  await conversations.stopAll()
  const [old, ...rest] = await queue()
  if (!old) throw new Error('The queue should have a question.')
  const yesterday = new Date(Date.now() - 86_400_000).toISOString()
  const value = serializeChatQueue([{ ...old, queuedAt: yesterday }, ...rest])
  await db.writeTransaction((tx) => writeLibraryFact(tx, CHAT_QUEUE, value))

  server.setOnline(true)
  conversations = await startApp()
  await expect.poll(failures).toEqual(['expired'])
  expect(server.asked()).toEqual(['new'])
})
