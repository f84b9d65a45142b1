import {
  buildQueuedChatMessage,
  markChatMessageFailed,
  nextSendableChatMessage,
  parseChatQueue,
  type QueuedChatMessage,
  reconcileChatQueue,
  retryChatMessage,
  serializeChatQueue,
  withoutChatMessage,
} from '@fendles/core/chat/sendQueue'
import { type ChatSendOutcome, isNoAnswer } from '@fendles/core/chat/streamFailure'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import type { ChatAttachment, ChatQuestion } from '@fendles/core/wire/chat'
import { readDeviceState } from '../database/clientState'
import type { LibraryDatabase } from '../database/port'
import { CHAT_QUEUE } from '../schema/unsentQuestions'
import type { Network } from '../sync/network'
import { createPacedWork } from '../sync/pacedWork'
import { changeDeviceState } from '../writes/deviceState'
import type { ChatStreams } from './chatStreams'
import {
  type ChatStreamController,
  createChatStreamController,
  type TurnReport,
} from './createChatStreamController'

const PACE = { restMs: 0, retryFirstMs: 3000, retryMaxMs: 60_000 }
/** Who leaves a conversation and is back at once finds its answer still running. */
const LINGER_MS = 1000

/** A question without its id, which it gets here. */
export type NewQuestion = Omit<ChatQuestion, 'clientRequestId'>

export type Conversations = ReturnType<typeof createConversations>

type ConversationsOptions = {
  userId: AccountId
  db: LibraryDatabase
  streams: ChatStreams
  network: Network
  /** Brings to the server what was written before the question, which may be about it. */
  sendWritten(): Promise<void>
  /** The server has more of a conversation than it had, a question or a whole answer, or it is gone. */
  onNews(threadId: string): void
  onReport(report: TurnReport): void
  onError(context: string, error: unknown): void
}

type Open = { controller: ChatStreamController; viewers: number }

/**
 * The conversations of one library: the answers that are on their way, and the one queue of questions
 * that the server doesn't have yet. A question is in the queue until it is there, so it survives
 * whatever happens to this device, and its id keeps it from being answered twice.
 */
export function createConversations(options: ConversationsOptions) {
  const { db, userId, streams, network, sendWritten, onNews, onReport, onError } = options
  const open = new Map<string, Open>()
  const sending = createPacedWork(sendWaiting, PACE)
  /** Conversations whose question is just leaving the queue. */
  const delivering = new Set<string>()
  /** What questions with a file were sent with, while nobody knows whether the server has them. */
  const idsOfFiles = new WeakMap<ChatAttachment, string>()
  let isOver = false
  const stopNetwork = network.subscribe(wake)

  function openOf(threadId: string): Open {
    const known = open.get(threadId)
    if (known) return known
    const controller = createChatStreamController({
      threadId,
      streams,
      network,
      onReport,
      onEnd() {
        onNews(threadId)
        sending.ask()
      },
    })
    const opened = { controller, viewers: 0 }
    open.set(threadId, opened)
    return opened
  }

  /** The server writes an answer to its end, whether or not anybody listens. */
  function restUnseen(threadId: string): void {
    const left = open.get(threadId)
    if (left?.viewers === 0) left.controller.rest()
  }

  /** The next question waits for an answer that somebody is reading. The server keeps their order. */
  function isFree(threadId: string): boolean {
    const known = open.get(threadId)
    return !delivering.has(threadId) && !(known && known.viewers > 0 && known.controller.isBusy())
  }

  const readQueue = async () => parseChatQueue(await readDeviceState(db, CHAT_QUEUE))

  function changeQueue(change: (queue: QueuedChatMessage[]) => QueuedChatMessage[]): Promise<void> {
    return changeDeviceState(db, userId, async (state) => {
      const before = parseChatQueue(await readDeviceState(state, CHAT_QUEUE))
      await state.set(CHAT_QUEUE, serializeChatQueue(change(before)))
    })
  }

  async function sendWaiting(): Promise<void> {
    const isAllSent = await sendQueue().catch((error) => {
      onError('sending questions', error)
      return false
    })
    // Paces the next try.
    if (!isAllSent) throw new Error('Some questions could not be sent.')
  }

  async function sendQueue(): Promise<boolean> {
    const failedThreads = new Set<string>()
    const mayTake = (threadId: string) => isFree(threadId) && !failedThreads.has(threadId)
    while (!isOver && network.isOnline()) {
      const next = nextSendableChatMessage(await readQueue(), mayTake)
      if (!next) break
      const outcome = await deliver(next, sendWritten)
      if (isToTryAgain(outcome)) failedThreads.add(next.threadId)
      // Nobody is there: the others needn't try.
      if (isUnanswered(outcome)) break
    }
    return failedThreads.size === 0
  }

  async function deliver(
    message: QueuedChatMessage,
    prepare: () => Promise<void>,
  ): Promise<ChatSendOutcome> {
    const { id: clientRequestId, threadId, content, filters, referencedItemIds } = message
    const { recipeView, retryOf } = message
    const { controller } = openOf(threadId)
    const asked = { content, filters, referencedItemIds, recipeView, retryOf, clientRequestId }
    delivering.add(threadId)
    try {
      const outcome = await controller.ask(asked, prepare)
      if (isOver || isUnanswered(outcome)) return outcome
      if (outcome.ok || outcome.reason === 'thread_gone') onNews(threadId)
      await changeQueue((queue) =>
        outcome.ok
          ? withoutChatMessage(queue, clientRequestId)
          : markChatMessageFailed(queue, clientRequestId, {
              reason: outcome.reason,
              now: new Date(),
            }),
      )
      return outcome
    } finally {
      delivering.delete(threadId)
      restUnseen(threadId)
    }
  }

  /** What kept questions and answers on their way may be over. */
  function wake(): void {
    for (const { controller, viewers } of open.values()) if (viewers > 0) controller.resumeNow()
    sending.ask()
    sending.tryAgain()
  }

  return {
    async start(): Promise<void> {
      await changeQueue((queue) => reconcileChatQueue(queue, new Date()))
      sending.ask()
    },

    wake,

    /** The turn under way, as far as this device knows of one. */
    turnOf: (threadId: string) => open.get(threadId)?.controller.getSnapshot() ?? null,

    /** For as long as somebody sees the conversation, its answers come word by word. */
    follow(threadId: string, listener: () => void): () => void {
      const followed = openOf(threadId)
      followed.viewers++
      const stop = followed.controller.subscribe(listener)
      followed.controller.resumeNow()
      return () => {
        stop()
        setTimeout(() => {
          followed.viewers--
          restUnseen(threadId)
          // The next question waited for the answer only while somebody read it.
          sending.ask()
        }, LINGER_MS)
      }
    },

    /** Follows an answer that the server is writing for another device, or since before. */
    attach(threadId: string, turnId: string): void {
      open.get(threadId)?.controller.attach(turnId)
    },

    /** Resolves when the question is safe: in the queue, or on its way from there. */
    async ask(threadId: string, question: NewQuestion): Promise<void> {
      const message = buildQueuedChatMessage({ ...question, id: newId(), threadId }, new Date())
      const store = () => changeQueue((queue) => [...queue, message])
      const isAlone = nextSendableChatMessage(await readQueue(), (id) => id === threadId) === null
      if (!isAlone || !isFree(threadId) || !network.isOnline()) {
        await store()
        sending.ask()
        return
      }
      // It shows while it is being stored.
      const stored = store()
      const delivered = deliver(message, () => stored.then(sendWritten))
      delivered.catch((error) => onError('sending a question', error)).finally(sending.ask)
      await stored
    },

    /**
     * Asks with a file, which is too large for the queue. Resolves when the server has both;
     * otherwise the person keeps them.
     */
    async askWithFile(threadId: string, question: NewQuestion): Promise<ChatSendOutcome> {
      const { attachment } = question
      if (!attachment || !isFree(threadId)) return { ok: false, reason: null, failure: null }
      // The server may have got it the last time, and only its answer was lost.
      const clientRequestId = idsOfFiles.get(attachment) ?? newId()
      idsOfFiles.set(attachment, clientRequestId)
      const { controller } = openOf(threadId)
      const outcome = await controller.ask({ ...question, clientRequestId }, sendWritten)
      if (outcome.ok) onNews(threadId)
      if (!isUnanswered(outcome)) idsOfFiles.delete(attachment)
      restUnseen(threadId)
      return outcome
    },

    stop(threadId: string): void {
      open.get(threadId)?.controller.stop()
    },

    /** Tries again to get an answer that was lost on its way. */
    resume(threadId: string): void {
      open.get(threadId)?.controller.resumeNow()
    },

    async sendAgain(id: string): Promise<void> {
      const next = { now: new Date(), newId: newId() }
      await changeQueue((queue) => retryChatMessage(queue, id, next))
      wake()
    },

    discard: (ids: readonly string[]) =>
      changeQueue((queue) => queue.filter(({ id }) => !ids.includes(id))),

    async stopAll(): Promise<void> {
      isOver = true
      stopNetwork()
      for (const { controller } of open.values()) controller.dispose()
      await sending.stop()
    },
  }
}

/** The question stays in the queue, and waits for a better moment. */
function isToTryAgain(outcome: ChatSendOutcome): boolean {
  return !outcome.ok && outcome.reason === null
}

function isUnanswered(outcome: ChatSendOutcome): boolean {
  return !outcome.ok && outcome.failure !== null && isNoAnswer(outcome.failure)
}
