import { expect, test } from 'vitest'
import type { ChatThread } from '../wire/chat'
import { conversationTimeWording } from './conversationTimeWording'
import { chatHistoryState } from './threadGroups'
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
  ['loading', 'the conversations are being loaded', { isLoading: true }],
  ['unavailable', 'the conversations couldn’t be loaded', { threads: undefined, isError: true }],
  ['empty', 'there are no conversations', { threads: [], query: 'x' }],
  ['groups', 'reloading failed, but earlier conversations are still available', { isError: true }],
])('the state is "%s" if %s', (kind, _case, change) => {
  expect(chatHistoryState({ ...read, ...change }).kind).toBe(kind)
})

test.each([' DECEMBER ', 'my_net', 'net goteborg', 'cembe', '🍳'])(
  'finds a conversation with "%s"',
  (query) => {
    expect(chatHistoryState({ ...read, query }).kind).toBe('groups')
  },
)

test.each([' nothing ', '🍞'])('finds no conversation with "%s"', (query) => {
  expect(chatHistoryState({ ...read, query }).kind).toBe('no-matches')
})

test.each([
  ['Soup for two', { title: '**Soup** for `two`' }],
  [
    'What about file_name_x?',
    { title: ' ', lastMessage: { content: '# What about file_name_x?' } },
  ],
  ['New chat', { title: null }],
])('gives a conversation the title "%s"', (title, thread) => {
  expect(threadTitle(thread)).toBe(title)
})

test.each([
  ['2026-03-02T05:30:00Z', '12:30am'],
  ['2026-03-02T04:30:00Z', 'sun'],
  ['2026-02-23T12:00:00Z', '23 Feb'],
])('shows the time %s as "%s" in New York', (time, wording) => {
  expect(conversationTimeWording(time, now, zone)).toBe(wording)
})
