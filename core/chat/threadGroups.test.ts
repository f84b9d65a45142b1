import { expect, test } from 'vitest'
import type { ChatThread } from '../wire/chat'
import { chatHistoryState } from './threadGroups'
import { formatFeedTime } from './threadTimes'
import { threadTitle } from './threadTitle'

const now = new Date('2026-03-02T08:30:00Z')
const zone = 'America/New_York'

const thread = (id: string, updatedAt: string, rest: Partial<ChatThread> = {}): ChatThread => ({
  id,
  title: id,
  updatedAt,
  ...rest,
})
const threads = [
  thread('december', '2025-12-30T12:00:00Z'),
  thread('today', '2026-03-02T05:30:00Z', {
    lastMessage: { content: 'In Göteborg 🍳 it is my\\_net.', createdAt: '2026-03-02T05:30:00Z' },
  }),
  thread('late yesterday', '2026-03-02T04:30:00Z'),
  thread('six days ago', '2026-02-24T12:00:00Z'),
  thread('seven days ago', '2026-02-23T12:00:00Z'),
]
const read = { threads, isLoading: false, isError: false, query: '', now, zone }

test('groups conversations by day and month in the person’s time zone, newest first', () => {
  const state = chatHistoryState(read)
  const groups = state.kind === 'groups' ? state.groups : []
  expect(groups.map(({ label, rows }) => [label, ...rows.map(({ id }) => id)])).toEqual([
    ['Today', 'today'],
    ['Yesterday', 'late yesterday'],
    ['Last 7 days', 'six days ago'],
    ['February', 'seven days ago'],
    ['December 2025', 'december'],
  ])
})

test.each([
  [{ isLoading: true }, 'loading'],
  [{ threads: undefined, isError: true }, 'unavailable'],
  [{ threads: [], query: 'x' }, 'empty'],
  [{ isError: true }, 'groups'],
  [{ query: ' nothing ' }, 'no-matches'],
  [{ query: ' DECEMBER ' }, 'groups'],
  [{ query: 'my_net' }, 'groups'],
  [{ query: 'net goteborg' }, 'groups'],
  [{ query: 'cembe' }, 'groups'],
  [{ query: '🍳' }, 'groups'],
  [{ query: '🍞' }, 'no-matches'],
])('with %j the list is "%s"', (change, kind) => {
  expect(chatHistoryState({ ...read, ...change }).kind).toBe(kind)
})

test.each([
  [{ title: '**Soup** for `two`' }, 'Soup for two'],
  [
    { title: ' ', lastMessage: { content: '# What about file_name_x?' } },
    'What about file_name_x?',
  ],
  [{ title: null }, 'New chat'],
])('%j is called "%s"', (named, title) => {
  expect(threadTitle(named)).toBe(title)
})

test.each([
  ['2026-03-02T05:30:00Z', '12:30am'],
  ['2026-03-02T04:30:00Z', 'sun'],
  ['2026-02-23T12:00:00Z', '23 Feb'],
])('%s reads "%s"', (time, wording) => {
  expect(formatFeedTime(time, now, zone)).toBe(wording)
})
