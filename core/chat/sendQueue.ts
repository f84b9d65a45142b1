import { z } from 'zod'
import { DAY_MS } from '../dates/zones'
import { idSchema } from '../ids/recordId'
import { parsedJson } from '../values/parsedJson'
import { chatQuestionSchema } from '../wire/chat'

// Questions that the server hasn't confirmed yet, oldest first, from all conversations. A question keeps its id when it
// is sent again, so the server never answers it twice.

const MAX_AGE_MS = DAY_MS
const MAX_ATTEMPTS = 5

const failureReasonSchema = z.enum([
  'expired',
  'attempts',
  'thread_gone',
  'ai_off',
  'refused',
  'stopped',
])

/** Why a question won't be retried automatically. */
export type ChatQueueFailure = z.infer<typeof failureReasonSchema>

const queuedMessageSchema = chatQuestionSchema
  .pick({
    filters: true,
    referencedItemIds: true,
    recipeView: true,
    retryOf: true,
    sentAgain: true,
  })
  .extend({
    /** Stored even if the server would reject it, because the text exists nowhere else. */
    content: z.string(),
    /** Sent as `clientRequestId`. */
    id: idSchema,
    threadId: idSchema,
    /** When the person sent it, or last sent it again. */
    queuedAt: z.string(),
    /** How often sending failed while the server was available. */
    attempts: z.number(),
    status: z.enum(['queued', 'failed']),
    failureReason: failureReasonSchema.nullable(),
  })

export type QueuedChatMessage = z.infer<typeof queuedMessageSchema>

type Queue = readonly QueuedChatMessage[]

export function buildQueuedChatMessage(
  message: Omit<QueuedChatMessage, 'queuedAt' | 'attempts' | 'status' | 'failureReason'>,
  now: Date,
): QueuedChatMessage {
  return { ...message, ...asNew(now) }
}

const asNew = (now: Date) =>
  ({ queuedAt: now.toISOString(), attempts: 0, status: 'queued', failureReason: null }) as const

/** Called when the library opens. Questions that have waited for a day are no longer sent automatically. */
export function reconcileChatQueue(queue: Queue, now: Date): QueuedChatMessage[] {
  return queue.map((message) =>
    message.status === 'queued' && isOld(message, now) ? failed(message, 'expired') : message,
  )
}

/** `isFree` says whether a conversation can take a question now. */
export function nextSendableChatMessage(
  queue: Queue,
  isFree: (threadId: string) => boolean,
): QueuedChatMessage | null {
  return queue.find(({ status, threadId }) => status === 'queued' && isFree(threadId)) ?? null
}

/** If `reason` is null, the question is retried until it is a day old or has failed five times. */
export function markChatMessageFailed(
  queue: Queue,
  id: string,
  { reason, now }: { reason: ChatQueueFailure | null; now: Date },
): QueuedChatMessage[] {
  return change(queue, id, (message) => {
    if (reason) return failed(message, reason)
    const attempts = message.attempts + 1
    if (isOld(message, now)) return failed(message, 'expired')
    const tried = { ...message, attempts }
    return attempts < MAX_ATTEMPTS ? tried : failed(tried, 'attempts')
  })
}

/** Called when the person sends a question again. */
export function retryChatMessage(queue: Queue, id: string, now: Date): QueuedChatMessage[] {
  return change(queue, id, (message) => ({ ...message, ...asNew(now), sentAgain: true }))
}

export function withoutChatMessage(queue: Queue, id: string): QueuedChatMessage[] {
  return queue.filter((message) => message.id !== id)
}

export function parseChatQueue(text: string | null | undefined): QueuedChatMessage[] {
  const stored = parsedJson(text ?? '')
  if (!Array.isArray(stored)) return []
  return stored.flatMap((value) => queuedMessageSchema.safeParse(value).data ?? [])
}

export function serializeChatQueue(queue: Queue): string {
  return queue.length > 0 ? JSON.stringify(queue) : ''
}

function change(
  queue: Queue,
  id: string,
  make: (message: QueuedChatMessage) => QueuedChatMessage,
): QueuedChatMessage[] {
  return queue.map((message) => (message.id === id ? make(message) : message))
}

function failed(message: QueuedChatMessage, reason: ChatQueueFailure): QueuedChatMessage {
  return { ...message, status: 'failed', failureReason: reason }
}

function isOld({ queuedAt }: QueuedChatMessage, now: Date): boolean {
  return now.getTime() - Date.parse(queuedAt) >= MAX_AGE_MS
}
