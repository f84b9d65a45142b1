import { ApiError } from '@fendles/app/base/api/ApiError'
import { succeedsOrTells } from '@fendles/app/base/frame/succeedsOrTells'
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
import { conversationsOf } from './keepConversations'
import { useWaitingQuestions } from './useWaitingQuestions'

type Options = {
  /** How the page shows the recipe that one asks about. */
  recipeView?: ChatRecipeView
}

export type Conversation = ReturnType<typeof useConversation>

/** One conversation, as it is on the server and as it goes on here. Null: there is none yet. */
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

  // One that was stopped on its way may have been there already.
  const arrived = queued.find((message) => storedIds.has(message.id))?.id
  useEffect(() => {
    // A failure leaves it to the next time.
    if (arrived) conversations.discard([arrived]).catch(() => {})
  }, [conversations, arrived])

  // Another device asked, or this page was closed meanwhile.
  const underWay = answerUnderWay(stored, live)
  useEffect(() => {
    if (underWay) conversations.attach(id, underWay)
  }, [conversations, id, underWay])

  const isSending = messages.some(isUnderWay)
  const last = messages.at(-1)
  const isSettled = !isSending && waiting.length === 0 && last?.role === 'assistant'

  /** Gives whether the words may leave the field. If not, the person has been told why. */
  const ask = (question: NewQuestion) => askQuestion(client, id, { ...question, recipeView })

  return {
    title: threadTitle({ title: thread.data?.title, lastMessage: messages[0] ?? waiting[0] }),
    messages,
    isLoadingHistory: history.isLoading,
    /** It couldn't be read. What was read before still shows. */
    isHistoryMissing: history.isError,
    /** It was deleted. */
    isGone: history.error instanceof ApiError && history.error.status === 404,
    readAgain: () => void history.refetch(),
    /** An answer is being written, and can be stopped. */
    isSending,
    followUps: isSettled && last ? replySuggestions(last) : [],
    /** Questions that the server doesn't have yet. */
    waiting,
    ask,
    stop: () => conversations.stop(id),

    /** Asks again for an answer that failed or was stopped. */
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

    sendAgain: (waitingId: string) => void succeedsOrTells(conversations.sendAgain(waitingId)),
    discard: (waitingId: string) => void succeedsOrTells(conversations.discard([waitingId])),
  }
}

const doNothing = () => {}
