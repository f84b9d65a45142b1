import type { NoteId } from '../ids/recordId'
import { AI_CONSENT_REQUIRED_ERROR } from '../wire/aiConsent'
import type { AppliedChatAction, ChatArtifacts, ChatMessage, ProposedChanges } from '../wire/chat'
import type { ChatCitation, ChatWebSource } from '../wire/chatStream'
import { type ChatAssistantState, isLive } from './liveAnswer'

/** A question or an answer as shown, whether it is stored or still being sent or streamed. */
export type ChatDisplayMessage = {
  /** Stays the same when the stored message replaces the one from the stream. */
  id: string
  role: 'user' | 'assistant'
  content: string
  /** The server hasn't confirmed the question yet. */
  pending: boolean
  streaming: boolean
  reconnecting: boolean
  stopped: boolean
  error: string | null
  aiOff: boolean
  /** Failed, but the server may have the complete answer. */
  dropped: boolean
  citations: ChatCitation[]
  webSources: ChatWebSource[]
  actions: AppliedChatAction[]
  changeSets: ProposedChanges[]
  toolStatus: { name: string } | null
  phase: { name: string } | null
  thinking: string
  referencedItemIds: NoteId[]
  attachment: ChatArtifacts['attachment'] | null
}

/** A question and answer that this device sends or streams. The stored answer will have the same id. */
export type LiveTurn = {
  id: string
  /** Null if the question is among the stored messages, for example because it was asked on another device. */
  question: {
    content: string
    referencedItemIds: NoteId[]
    attachment: ChatArtifacts['attachment'] | null
  } | null
  /** The server has received the question. */
  serverHasQuestion: boolean
  answer: ChatAssistantState
}

const PLAIN = {
  pending: false,
  streaming: false,
  reconnecting: false,
  stopped: false,
  error: null,
  aiOff: false,
  dropped: false,
  citations: [],
  webSources: [],
  actions: [],
  changeSets: [],
  toolStatus: null,
  phase: null,
  thinking: '',
  referencedItemIds: [],
  attachment: null,
}

const STOPPED_EARLY = 'That reply stopped before it finished. Try asking again.'

/** The whole conversation, oldest first: the server's messages and the current turn. */
export function displayMessages(
  stored: readonly ChatMessage[],
  live: LiveTurn | null,
): ChatDisplayMessage[] {
  const messages = stored.map((message, index) => {
    if (message.role === 'user') return fromStored(message, questionId(stored[index + 1]))
    if (message.id !== live?.id) return fromStored(message, message.id)
    return displayAnswer(message, live)
  })
  if (!live || stored.some(({ id }) => id === live.id)) return messages
  return [...messages, ...displayQuestion(live), fromLive(live)]
}

/**
 * Shows the streamed answer until the stored one is final. From then on, shows the stored one, because it also says
 * which changes the person has undone.
 */
function displayAnswer(stored: ChatMessage, live: LiveTurn): ChatDisplayMessage {
  if (stored.status === 'streaming') return fromLive(live)
  return { ...fromStored(stored, stored.id), thinking: live.answer.thinking }
}

/** Reuses the objects of unchanged messages while an answer grows, so that they aren't drawn again. */
const displayCache = new WeakMap<ChatMessage, ChatDisplayMessage>()

function fromStored(message: ChatMessage, id: string): ChatDisplayMessage {
  const cached = displayCache.get(message)
  if (cached?.id === id) return cached
  const converted = toDisplayMessage(message, id)
  displayCache.set(message, converted)
  return converted
}

function toDisplayMessage(message: ChatMessage, id: string): ChatDisplayMessage {
  const { role, content, citations, status, errorMessage, errorCode, artifacts } = message
  const failed = status === 'error'
  return {
    ...PLAIN,
    id,
    role,
    content,
    citations,
    streaming: status === 'streaming',
    stopped: status === 'cancelled',
    error: failed ? (errorMessage ?? STOPPED_EARLY) : null,
    aiOff: failed && errorCode === AI_CONSENT_REQUIRED_ERROR,
    actions: artifacts.actions ?? [],
    changeSets: artifacts.changeSets ?? [],
    webSources: artifacts.webSources ?? [],
    referencedItemIds: artifacts.referencedItemIds ?? [],
    attachment: artifacts.attachment ?? null,
  }
}

function fromLive({ id, answer }: LiveTurn): ChatDisplayMessage {
  const { text, status, errorMessage, errorKind, errorCode, replayText: _, ...rest } = answer
  return {
    ...PLAIN,
    ...rest,
    id,
    role: 'assistant',
    content: text,
    streaming: status === 'streaming',
    reconnecting: status === 'reconnecting',
    stopped: status === 'stopped',
    error: status === 'error' ? errorMessage : null,
    aiOff: errorCode === AI_CONSENT_REQUIRED_ERROR,
    dropped: errorKind === 'connection',
  }
}

function displayQuestion({ id, question, serverHasQuestion }: LiveTurn): ChatDisplayMessage[] {
  if (!question) return []
  return [
    { ...PLAIN, ...question, id: questionId({ id }), role: 'user', pending: !serverHasQuestion },
  ]
}

/** Derived from the answer's id, which is known before the server has stored the question. */
function questionId(answer: { id: string } | undefined): string {
  return `question-${answer?.id}`
}

export function precedingQuestion(
  messages: readonly ChatDisplayMessage[],
  answerId: string,
): ChatDisplayMessage | null {
  const index = messages.findIndex(({ id }) => id === answerId)
  return messages.slice(0, Math.max(0, index)).findLast(({ role }) => role === 'user') ?? null
}

/** The id of the answer that is still being written, whether or not it is streamed to this device. */
export function answerUnderWay(
  stored: readonly ChatMessage[],
  live: LiveTurn | null,
): string | null {
  if (live && isLive(live.answer)) return live.id
  const isEndStored = stored.some(({ id, status }) => id === live?.id && status !== 'streaming')
  // The streamed answer has ended, but the stored messages are older, so their statuses are outdated.
  if (live && !isEndStored) return null
  return stored.find(({ status }) => status === 'streaming')?.id ?? null
}
