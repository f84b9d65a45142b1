import type { ChatSuggestion } from '@fendles/core/chat/suggestions'
import type { ChatThreadsState } from '@fendles/core/chat/threadGroups'
import { UNTITLED_THREAD } from '@fendles/core/chat/threadTitle'
import { DAY_MS } from '@fendles/core/dates/zones'

const MAX_PANES = 4

export function conversationToContinue(
  state: ChatThreadsState,
  now: Date,
): { id: string; title: string } | null {
  const newest = state.kind === 'threads' ? state.rows[0] : undefined
  if (!newest || newest.title === UNTITLED_THREAD) return null
  if (now.getTime() - Date.parse(newest.timeAt) >= DAY_MS) return null
  return { id: newest.id, title: newest.title }
}

type SuggestionPane = { key: string; prompt: string; reason: string }

export function suggestionPanes(suggestions: readonly ChatSuggestion[]): SuggestionPane[] {
  return suggestions
    .flatMap(({ key, prompt, reason = '' }) =>
      reason.trim() === '' ? [] : [{ key, prompt, reason: reason.trim() }],
    )
    .slice(0, MAX_PANES)
}
