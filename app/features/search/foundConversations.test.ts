import { expect, test } from 'vitest'
import { conversationsWith } from './foundConversations'

const thread = (id: string, title: string, day: number, content: string) => {
  const createdAt = `2026-03-0${day}T12:00:00Z`
  return { id, title, updatedAt: createdAt, lastMessage: { content, createdAt } }
}

const threads = [
  thread('1', 'What did the **boiler** cost?', 1, '- It was `£90`\n- and a  tip'),
  thread('2', 'Heating', 3, 'The Boiler is new'),
  thread('3', 'Boiler', 2, 'Boiler'),
  thread('4', 'Soup', 4, 'Leek'),
]

test('finds conversations by title and last message, newest first', () => {
  expect(conversationsWith(threads, ' boiler ')).toEqual([
    { id: '2', title: 'Heating', lastWords: 'The Boiler is new' },
    { id: '3', title: 'Boiler', lastWords: null },
    { id: '1', title: 'What did the boiler cost?', lastWords: 'It was £90 and a tip' },
  ])
  expect(conversationsWith(threads, ' ')).toEqual([])
  expect(conversationsWith(undefined, 'boiler')).toEqual([])
})
