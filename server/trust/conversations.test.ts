import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { createConversations } from '@fendles/client/chat/createConversations'
import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { CHAT_QUEUE } from '@fendles/client/schema/unsentQuestions'
import { parseChatQueue } from '@fendles/core/chat/sendQueue'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { groupBy } from '@fendles/core/values/groupBy'
import type { ChatMessage } from '@fendles/core/wire/chat'
import { paths } from '@fendles/core/wire/paths'
import * as fc from 'fast-check'
import { expect, onTestFinished, test } from 'vitest'
import { testChatStreams } from '../chat/testChatStreams'
import { openTestConversation } from '../chat/testConversation'
import { openContext } from '../context'
import type { Ask } from '../people/sessionClient'
import { readSettings } from '../settings'
import { accountRows } from '../storage/accountRows'
import { openTestProxy } from './testProxy'
import { signUpInFolder, startServerProcess } from './testServerProcess'

/** Tests the same few rounds each time. Use `FENDLES_CHAT_ROUNDS=200` to look for rare faults. */
const { FENDLES_CHAT_ROUNDS: rounds } = process.env
const ROUNDS = rounds ? { numRuns: Number(rounds) } : { numRuns: 4, seed: 11 }

const STEPS = ['ask', 'ask', 'ask', 'stop', 'tryAgain', 'undo', 'cut', 'restart'] as const

const anyRound = fc.record({
  killAfterMs: fc.nat(1500),
  steps: fc.array(
    fc.record({ does: fc.constantFrom(...STEPS), device: fc.nat(1), pauseMs: fc.nat(250) }),
    { minLength: 14, maxLength: 14 },
  ),
})

type Step = ReturnType<typeof anyRound.generate>['value']['steps'][number]

test('answers each question once and carries out its changes at most once, whatever breaks', {
  timeout: 60_000 + ROUNDS.numRuns * 60_000,
}, async () => {
  const { talk, devices, takeStep, typed, restartServer, readNoteTexts } = await openConversation()
  for (const { steps, killAfterMs } of await fc.sample(anyRound, ROUNDS)) {
    const kill = async () => {
      await sleep(killAfterMs)
      await restartServer()
    }
    const killed = kill()
    for (const step of steps) {
      await takeStep(step)
      await sleep(step.pauseMs)
    }
    await killed
  }

  const unsettled = async () => {
    const queues = await Promise.all(devices.map((device) => device.queue()))
    const waiting = queues.flat().filter(({ status }) => status === 'queued')
    const streaming = (await talk.messages()).filter(({ status }) => status === 'streaming')
    for (const device of devices) device.wake()
    return [...waiting, ...streaming]
  }
  await expect.poll(unsettled, { interval: 300 }).toEqual([])

  const messages = await talk.messages()
  const unsent = (await Promise.all(devices.map((device) => device.queue()))).flat()
  const questions = messages.filter(({ role }) => role === 'user')
  const found = new Set([...questions, ...unsent].map(({ content }) => content))
  const lost = typed.filter((question) => !found.has(question))
  expect(lost).toEqual([])

  const turns = questions.map((question, n) => ({ question, answer: at(messages, 2 * n + 1) }))
  for (const { answer } of turns) {
    expect(answer.role).toBe('assistant')
    if (answer.status === 'error') expect(answer.errorMessage).not.toBe('')
    if (answer.status === 'complete') expect(answer.content).not.toBe('')
  }
  const noteTexts = await readNoteTexts()
  for (const [content, sameTurns] of groupBy(turns, ({ question }) => question.content)) {
    const actions = sameTurns.flatMap(({ answer }) => answer.artifacts.actions ?? [])
    const applied = actions.filter(({ action }) => action.status === 'applied')
    const wanted = content.replace('Make a note: ', '')
    const notesMade = noteTexts.filter((text) => text === wanted)
    expect([wanted, notesMade.length]).toEqual([wanted, applied.length])
    expect(applied.length, wanted).toBeLessThanOrEqual(1)
  }
  expect(noteTexts.length).toBeGreaterThan(0)
})

async function openConversation() {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-chat-'))
  const { userId, headers } = await signUpInFolder(folder)
  let server = await startServerProcess(folder)
  const port = Number(new URL(server.url).port)
  onTestFinished(async () => {
    await server.kill()
    await rm(folder, { recursive: true })
  })

  const ask: Ask = async (path, { method, body } = {}) => {
    while (true) {
      try {
        return await fetch(`http://localhost:${port}${path}`, {
          method,
          headers,
          body: JSON.stringify(body),
        })
      } catch (error) {
        if (!(error instanceof TypeError)) throw error
        await sleep(50)
      }
    }
  }
  const talk = await openTestConversation({ ask })
  const devices = await Promise.all([openDevice(), openDevice()])
  const typed: string[] = []

  async function openDevice() {
    const connection = await openTestProxy(server.url)
    const db = await openTestLibrary({ userId })
    const streams = testChatStreams(connection.url, { getHeaders: async () => headers })
    const startApp = async () => {
      const conversations = createConversations({
        userId,
        db,
        streams,
        sendWritten: async () => {},
        network: { isOnline: () => true, subscribe: () => () => {} },
        onNews: () => {},
        onReport: () => {},
        onError: () => {},
      })
      await conversations.start()
      return conversations
    }
    let conversations = await startApp()
    onTestFinished(async () => {
      await conversations.stopAll()
      await db.close()
      connection.close()
    })
    return {
      ask: (content: string) => conversations.ask(talk.id, { content }),
      stop: () => conversations.stop(talk.id),
      wake: () => conversations.wake(),
      queue: async () => parseChatQueue(await readLibraryFact(db, CHAT_QUEUE)),
      async sendFailedAgain() {
        const failed = (await this.queue()).find(({ status }) => status === 'failed')
        if (failed) await conversations.sendAgain(failed.id)
      },
      async restart() {
        await conversations.stopAll()
        conversations = await startApp()
      },
      cutConnection() {
        connection.cut()
        connection.restore()
      },
    }
  }

  async function undoLast(messages: readonly ChatMessage[]): Promise<void> {
    const done = messages.flatMap(({ artifacts }) => artifacts.actions ?? [])
    const last = done.findLast(({ action }) => action.status === 'applied')
    if (last) await ask(paths.librarian.undoAction(last.action.id), { method: 'POST' })
  }

  async function takeStep({ does, device: nth }: Step): Promise<void> {
    const device = at(devices, nth)
    switch (does) {
      case 'ask': {
        const words = `Make a note: number ${typed.length}`
        typed.push(words)
        return device.ask(words)
      }
      case 'stop':
        return device.stop()
      case 'tryAgain':
        return device.sendFailedAgain()
      case 'undo':
        return undoLast(await talk.messages())
      case 'cut':
        return device.cutConnection()
      case 'restart':
        return device.restart()
    }
  }

  return {
    talk,
    devices,
    takeStep,
    typed,
    async restartServer(): Promise<void> {
      await server.kill()
      server = await startServerProcess(folder, port)
    },
    /** Kills the server to read the texts of all notes. */
    async readNoteTexts(): Promise<string[]> {
      await server.kill()
      const { db } = openContext({ ...readSettings({}), dataFolder: folder })
      const live = accountRows(db, userId).where(notes, Sql`"deleted_at" IS NULL`)
      db.close()
      return live.map(({ content }) => content)
    },
  }
}
