import { chatThreadsState, matchesQuery } from '@fendles/core/chat/threadGroups'
import { stripMessageMarkdown } from '@fendles/core/chat/threadTitle'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { ChatThread } from '@fendles/core/wire/chat'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'

export type ConversationHit = {
  id: string
  title: string
  /** The last message, unless it is the same as the title. */
  lastWords: string | null
}

const LIST_MARK = /^\s*(?:[-*+]|\d+\.)\s+/gm

/** Conversations whose title or last message matches the search text, newest first. */
export function conversationsWith(
  threads: readonly ChatThread[] | undefined,
  text: string,
): ConversationHit[] {
  const query = text.trim()
  if (query === '') return []
  const found = threads?.filter((thread) => matchesQuery(thread, query))
  const state = chatThreadsState({ threads: found, isLoading: false, isError: false })
  if (state.kind !== 'threads') return []
  return state.rows.map(({ id, title }) => {
    const last = found?.find((thread) => thread.id === id)?.lastMessage?.content ?? ''
    const lastWords = collapseWhitespace(stripMessageMarkdown(last).replace(LIST_MARK, ''))
    return { id, title, lastWords: lastWords && lastWords !== title ? lastWords : null }
  })
}

export function useFoundConversations(text: string): ConversationHit[] {
  return conversationsWith(useChatThreads().threads, text)
}
