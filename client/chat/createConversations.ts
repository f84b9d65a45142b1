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
import { type ChatSendOutcome, isServerUnavailable } from '@fendles/core/chat/streamFailure'
import { type AccountId, newId } from '@fendles/core/ids/recordId'
import type { ChatAttachment, ChatQuestion } from '@fendles/core/wire/chat'
import { readLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase } from '../database/port'
import { CHAT_QUEUE } from '../schema/unsentQuestions'
import type { Network } from '../sync/network'
import { createPacedWork } from '../sync/pacedWork'
import { changeLibraryFacts } from '../writes/changeLibraryFacts'
import type { ChatStreams } from './chatStreams'
import {
  type ChatStreamController,
  createChatStreamController,
  type TurnReport,
} from './createChatStreamController'

const PACE = { restMs: 0, retryFirstMs: 3000, retryMaxMs: 60_000 }
/** Keep streaming for this long after the person leaves a conversation, in case they return immediately. */
const LINGER_MS = 1000

export type NewQuestion = Omit<ChatQuestion, 'clientRequestId'>

export type Conversations = ReturnType<typeof createConversations>

type ConversationsOptions = {
  userId: AccountId
  db: LibraryDatabase
  streams: ChatStreams
  network: Network
  /** Tries to send everything written before the question, because the question may be about it. */
  sendWritten(): Promise<void>
  /** Called when the conversation has to be loaded again. */
  onNews(threadId: string): void
  onReport(report: TurnReport): void
  onError(context: string, error: unknown): void
}

type Open = { controller: ChatStreamController; viewers: number }

/**
 * The conversations of one library: answers that are being streamed, and a queue of questions that the server
 * doesn't have yet. The queue is stored, so questions survive a restart, and their ids prevent the server from
 * answering them twice.
 */
export function createConversations(options: ConversationsOptions) {
  const { db, streams, network, sendWritten, onNews, onReport, onError } = options
  const open = new Map<string, Open>()
  const sending = createPacedWork(sendWaiting, PACE)
  /** Conversations with a question that is being sent. */
  const delivering = new Set<string>()
  /** The last question sent with each file. */
  const fileQuestions = new WeakMap<ChatAttachment, ChatQuestion & { threadId: string }>()
  let isOver = false
  const unsubscribeNetwork = network.subscribe(wake)

  function conversationOf(threadId: string): Open {
    const existing = open.get(threadId)
    if (existing) return existing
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

  /** Disconnects from an answer nobody is looking at. The server finishes it anyway. */
  function pauseUnseen(threadId: string): void {
    const conversation = open.get(threadId)
    if (conversation?.viewers === 0) conversation.controller.pause()
  }

  /**
   * Whether the next question can be sent. While somebody is watching an answer appear, the question waits, because it
   * would replace that answer on the screen. If nobody is watching, the server gets all questions and answers them in
   * order.
   */
  function isFree(threadId: string): boolean {
    const { viewers = 0, controller } = open.get(threadId) ?? {}
    return !delivering.has(threadId) && !(viewers > 0 && controller?.isBusy())
  }

  const readQueue = async () => parseChatQueue(await readLibraryFact(db, CHAT_QUEUE))

  function changeQueue(change: (queue: QueuedChatMessage[]) => QueuedChatMessage[]): Promise<void> {
    return changeLibraryFacts(options, async (facts) => {
      const before = parseChatQueue(await readLibraryFact(facts, CHAT_QUEUE))
      await facts.set(CHAT_QUEUE, serializeChatQueue(change(before)))
    })
  }

  async function sendWaiting(): Promise<void> {
    const isAllSent = await sendQueue().catch((error) => {
      onError('sending questions', error)
      return false
    })
    // Rejecting makes the paced work wait before it retries.
    if (!isAllSent) throw new Error('Some questions could not be sent.')
  }

  async function sendQueue(): Promise<boolean> {
    const failedThreads = new Set<string>()
    const canSend = (threadId: string) => isFree(threadId) && !failedThreads.has(threadId)
    while (!isOver && network.isOnline()) {
      const next = nextSendableChatMessage(await readQueue(), canSend)
      if (!next) break
      const outcome = await deliver(next, sendWritten)
      if (shouldRetry(outcome)) failedThreads.add(next.threadId)
      // The other questions would fail too.
      if (serverWasUnavailable(outcome)) break
    }
    return failedThreads.size === 0
  }

  async function deliver(
    message: QueuedChatMessage,
    prepare: () => Promise<void>,
  ): Promise<ChatSendOutcome> {
    const { id: clientRequestId, threadId, content, filters, referencedItemIds } = message
    const { recipeView, retryOf, sentAgain } = message
    const { controller } = conversationOf(threadId)
    const details = { filters, referencedItemIds, recipeView, retryOf, sentAgain }
    const question = { clientRequestId, content, ...details }
    delivering.add(threadId)
    try {
      const outcome = await controller.ask(question, prepare)
      if (isOver || serverWasUnavailable(outcome)) return outcome
      // Load the conversation again even after a stop: the server may have the question.
      if (outcome.ok || outcome.reason !== null) onNews(threadId)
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
      pauseUnseen(threadId)
    }
  }

  /** Sends queued questions and resumes visible answers without waiting for the next retry. */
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

    turnOf: (threadId: string) => open.get(threadId)?.controller.getSnapshot() ?? null,

    /** Streams the conversation's answers until the returned function is called. */
    follow(threadId: string, listener: () => void): () => void {
      const followed = conversationOf(threadId)
      followed.viewers++
      const stop = followed.controller.subscribe(listener)
      followed.controller.resumeNow()
      return () => {
        stop()
        setTimeout(() => {
          followed.viewers--
          pauseUnseen(threadId)
          // If nobody is watching any more, waiting questions can be sent now.
          sending.ask()
        }, LINGER_MS)
      }
    },

    attach(threadId: string, turnId: string): void {
      open.get(threadId)?.controller.attach(turnId)
    },

    /** Resolves when the question is stored in the queue. */
    async ask(threadId: string, question: NewQuestion): Promise<void> {
      const message = buildQueuedChatMessage({ ...question, id: newId(), threadId }, new Date())
      const store = () => changeQueue((queue) => [...queue, message])
      const isAlone = nextSendableChatMessage(await readQueue(), (id) => id === threadId) === null
      if (!isAlone || !isFree(threadId) || !network.isOnline()) {
        await store()
        sending.ask()
        return
      }
      // Deliver the question while it is being stored, so that it appears immediately.
      const stored = store()
      const delivered = deliver(message, () => stored.then(sendWritten))
      delivered.catch((error) => onError('sending a question', error)).finally(sending.ask)
      await stored
    },

    /**
     * For questions with a file, which is too large for the queue. After a failure, the caller has to keep both the
     * question and the file in the text field.
     */
    async askWithFile(threadId: string, question: NewQuestion): Promise<ChatSendOutcome> {
      const { attachment } = question
      if (!attachment || !isFree(threadId)) return { ok: false, reason: null, failure: null }
      const earlier = fileQuestions.get(attachment)
      // Reuse the id of a failed attempt. If that question did reach the server, it isn't answered twice.
      const sentAgain = earlier?.threadId === threadId && earlier.content === question.content
      const clientRequestId = sentAgain ? earlier.clientRequestId : newId()
      const sent = { ...question, clientRequestId, sentAgain }
      fileQuestions.set(attachment, { ...sent, threadId })
      const { controller } = conversationOf(threadId)
      delivering.add(threadId)
      try {
        const outcome = await controller.ask(sent, sendWritten)
        if (outcome.ok) onNews(threadId)
        else if (outcome.reason === 'thread_gone') fileQuestions.delete(attachment)
        return outcome
      } finally {
        delivering.delete(threadId)
        pauseUnseen(threadId)
        sending.ask()
      }
    },

    /** The conversation to which a question with this file was last sent, even if that failed. */
    threadOfFile: (attachment: ChatAttachment | undefined): string | null =>
      (attachment && fileQuestions.get(attachment)?.threadId) ?? null,

    stop(threadId: string): void {
      open.get(threadId)?.controller.stop()
    },

    resume(threadId: string): void {
      open.get(threadId)?.controller.resumeNow()
    },

    async sendAgain(id: string): Promise<void> {
      await changeQueue((queue) => retryChatMessage(queue, id, new Date()))
      wake()
    },

    discard: (ids: readonly string[]) =>
      changeQueue((queue) => queue.filter(({ id }) => !ids.includes(id))),

    async stopAll(): Promise<void> {
      isOver = true
      unsubscribeNetwork()
      for (const { controller } of open.values()) controller.dispose()
      await sending.stop()
    },
  }
}

function shouldRetry(outcome: ChatSendOutcome): boolean {
  return !outcome.ok && outcome.reason === null
}

function serverWasUnavailable(outcome: ChatSendOutcome): boolean {
  return !outcome.ok && outcome.failure !== null && isServerUnavailable(outcome.failure)
}
