import { ApiError } from '@fendles/app/base/api/ApiError'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import type { NewQuestion } from '@fendles/client/chat/createConversations'
import { isUnderWay } from '@fendles/core/chat/answerView'
import {
  answerUnderWay,
  displayMessages,
  precedingQuestion,
} from '@fendles/core/chat/displayMessage'
import { replySuggestions } from '@fendles/core/chat/replySuggestions'
import { threadTitle } from '@fendles/core/chat/threadTitle'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useSyncExternalStore } from 'react'
import { askQuestion } from './askQuestion'
import { chatMessagesQuery, chatThreadQuery } from './chatReads'
import { conversationsOf } from './sendQueuedQuestions'
import { useWaitingQuestions } from './useWaitingQuestions'

type Options = {
  /** How the recipe is currently shown, if the conversation is about one. */
  recipeView?: ChatRecipeView
}

export type Conversation = ReturnType<typeof useConversation>

/** `threadId` is null for a new conversation without any questions. */
export function useConversation(threadId: string | null, { recipeView }: Options = {}) {
  const client = useClient()
  const conversations = conversationsOf(client)
  const id = threadId ?? ''
  const thread = useQuery({ ...chatThreadQuery(client, id), enabled: id !== '' })
  const history = useQuery({ ...chatMessagesQuery(client, id), enabled: id !== '' })
  const stored = history.data ?? []
  const live = useSyncExternalStore(
    (listener) => (id === '' ? doNothing : conversations.follow(id, listener)),
    () => conversations.turnOf(id),
  )
  const messages = displayMessages(stored, live)
  const queued = useWaitingQuestions().filter(({ threadId }) => threadId === id)
  const storedIds = new Set(stored.map((message) => message.id))
  const waiting = queued.filter((message) => message.id !== live?.id && !storedIds.has(message.id))

  // A question whose sending was interrupted may have reached the server after all.
  const arrived = queued.find((message) => storedIds.has(message.id))?.id
  useEffect(() => {
    // If this fails, it is retried when the conversation is opened again.
    if (arrived) conversations.discard([arrived]).catch(() => {})
  }, [conversations, arrived])

  // Continue to show an answer that was started on another device, or before this page was opened.
  const underWay = answerUnderWay(stored, live)
  useEffect(() => {
    if (underWay) conversations.attach(id, underWay)
  }, [conversations, id, underWay])

  // Before the conversation has loaded, a waiting question may not be its first one.
  const isNamed = thread.data !== undefined || history.isSuccess || messages.length > 0
  const isSending = messages.some(isUnderWay)
  const last = messages.at(-1)
  const isSettled = !isSending && waiting.length === 0 && last?.role === 'assistant'

  const ask = (question: NewQuestion) => askQuestion(client, id, { ...question, recipeView })

  return {
    // The server names a conversation after its first question. Show that question until the title arrives.
    title: isNamed
      ? threadTitle({ title: thread.data?.title, lastMessage: messages[0] ?? waiting[0] })
      : null,
    messages,
    isLoadingHistory: history.isLoading,
    /** The messages couldn't be loaded. Those loaded earlier are still shown. */
    isHistoryMissing: history.isError,
    isGone: history.error instanceof ApiError && history.error.status === 404,
    readAgain: () => void history.refetch(),
    /** An answer is being written and can be stopped. */
    isSending,
    followUps: isSettled && last ? replySuggestions(last) : [],
    /** Unsent questions: still waiting, failed or stopped. */
    waiting,
    ask,
    stop: () => conversations.stop(id),

    /** Continues an answer if only the connection was lost. Otherwise, asks its question again. */
    retryTurn(messageId: string): void {
      if (live?.id === messageId && live.answer.errorKind === 'connection') {
        conversations.resume(id)
        return
      }
      const question = precedingQuestion(messages, messageId)
      if (!question) return
      const { content, referencedItemIds } = question
      void ask({ content, referencedItemIds, retryOf: messageId })
    },

    sendAgain: (waitingId: string) => void succeedsOrShowsError(conversations.sendAgain(waitingId)),
    discard: (waitingId: string) => void succeedsOrShowsError(conversations.discard([waitingId])),
  }
}

const doNothing = () => {}
