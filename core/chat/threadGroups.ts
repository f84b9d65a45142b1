import { yearOfMonth } from '../dates/dayKeys'
import { monthName } from '../dates/dayWording'
import { dayDiffInZone, monthKeyInZone } from '../dates/zones'
import { foldCase } from '../ids/textFolding'
import { containsAllTerms } from '../search/evidence'
import { searchTerms } from '../search/searchTerms'
import { groupBy } from '../values/groupBy'
import type { ChatThread } from '../wire/chat'
import { stripMessageMarkdown, threadTitle } from './threadTitle'

export type ThreadRow = { id: string; title: string; timeAt: string }

type ThreadsRead = {
  threads: readonly ChatThread[] | undefined
  isLoading: boolean
  isError: boolean
}

export type ChatThreadsState =
  | { kind: 'loading' | 'empty' }
  /** The list couldn't be loaded and there is no earlier version. */
  | { kind: 'unavailable' }
  | { kind: 'threads'; rows: ThreadRow[] }

function threadTimeAt({ lastMessage, updatedAt }: ChatThread): string {
  return lastMessage?.createdAt ?? updatedAt
}

export function chatThreadsState({ threads, isLoading, isError }: ThreadsRead): ChatThreadsState {
  if (isLoading) return { kind: 'loading' }
  if (!threads || threads.length === 0) return { kind: isError ? 'unavailable' : 'empty' }
  return { kind: 'threads', rows: rowsOf(threads) }
}

function rowsOf(threads: readonly ChatThread[]): ThreadRow[] {
  return threads
    .map((thread) => ({
      id: thread.id,
      title: threadTitle(thread),
      timeAt: threadTimeAt(thread),
    }))
    .sort((a, b) => Date.parse(b.timeAt) - Date.parse(a.timeAt))
}

export function chatEyebrow(state: ChatThreadsState): string | null {
  if (state.kind !== 'threads') return null
  return state.rows.length === 1 ? '1 CHAT' : `${state.rows.length} CHATS`
}

type ThreadGroup = { label: string; rows: ThreadRow[] }

export type ChatHistoryState =
  | Exclude<ChatThreadsState, { kind: 'threads' }>
  | { kind: 'no-matches'; query: string }
  | { kind: 'groups'; groups: ThreadGroup[] }

/** Conversations with `query` in their title or last message, grouped by age. */
export function chatHistoryState(
  read: ThreadsRead & { query: string; now: Date; zone: string },
): ChatHistoryState {
  const state = chatThreadsState(read)
  if (state.kind !== 'threads') return state
  const query = read.query.trim()
  const rows = rowsOf((read.threads ?? []).filter((thread) => matchesQuery(thread, query)))
  if (rows.length === 0) return { kind: 'no-matches', query }
  const groups = groupBy(rows, ({ timeAt }) => groupLabel(timeAt, read.now, read.zone))
  return { kind: 'groups', groups: [...groups].map(([label, rows]) => ({ label, rows })) }
}

/** Nobody types a longer query, and searching for a long pasted text would be slow. */
const MAX_QUERY_LENGTH = 200

/** Whether the title or last message contains the query, or all the query's words in any order. */
export function matchesQuery(thread: ChatThread, typed: string): boolean {
  const query = typed.slice(0, MAX_QUERY_LENGTH)
  const text = `${threadTitle(thread)}\n${stripMessageMarkdown(thread.lastMessage?.content ?? '')}`
  const terms = searchTerms(query)
  const isThere = foldCase(text).includes(foldCase(query))
  return isThere || (terms.length > 0 && containsAllTerms(text, terms))
}

function groupLabel(time: string, now: Date, zone: string): string {
  const days = dayDiffInZone(time, now, zone)
  if (days === 0) return 'Today'
  if (days === 1) return 'Yesterday'
  if (days >= 2 && days <= 6) return 'Last 7 days'
  const month = monthKeyInZone(time, zone)
  const year = yearOfMonth(month)
  const isThisYear = year === yearOfMonth(monthKeyInZone(now, zone))
  return isThisYear ? monthName(month) : `${monthName(month)} ${year}`
}
