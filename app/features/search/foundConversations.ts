import { chatThreadsState, matchesQuery } from '@fendles/core/chat/threadGroups'
import { stripMarkdown } from '@fendles/core/chat/threadTitle'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import type { ChatThread } from '@fendles/core/wire/chat'
import { useState } from 'react'
import { useChatThreads } from '../../parts/chat/conversations/useChatThreads'

export type ConversationHit = {
  id: string
  title: string
  /** What was said last, where the title doesn't say it. */
  lastWords: string | null
}

const LIST_MARK = /^\s*(?:[-*+]|\d+\.)\s+/gm

/** The conversations that hold the very words, the newest first. */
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
    const lastWords = collapseWhitespace(stripMarkdown(last).replace(LIST_MARK, ''))
    return { id, title, lastWords: lastWords && lastWords !== title ? lastWords : null }
  })
}

/** They change together with what this device finds, and not before. */
export function useFoundConversations(
  text: string,
  { isAnswered }: { isAnswered: boolean },
): ConversationHit[] {
  const { threads } = useChatThreads()
  const [answered, setAnswered] = useState('')
  if (isAnswered && answered !== text) setAnswered(text)
  return conversationsWith(threads, answered)
}
