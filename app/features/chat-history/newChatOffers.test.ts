import { expect, test } from 'vitest'
import { conversationToContinue, suggestionPanes } from './newChatOffers'

const now = new Date('2026-03-12T12:00:00Z')

test.each([
  [
    'offers the first conversation of the list if it is just under a day old',
    'Soup',
    '2026-03-11T12:00:01Z',
    true,
  ],
  ['offers nothing if the first conversation is a day old', 'Soup', '2026-03-11T12:00:00Z', false],
  [
    'offers nothing if the first conversation has no title',
    'New chat',
    '2026-03-12T11:00:00Z',
    false,
  ],
])('%s', (_rule, title, timeAt, isOffered) => {
  const second = { id: 'second', title: 'Bread', timeAt: '2026-03-11T12:00:02Z' }
  const rows = [{ id: 'first', title, timeAt }, second]
  const offered = conversationToContinue({ kind: 'threads', rows }, now)
  expect(offered).toEqual(isOffered ? { id: 'first', title } : null)
})

test('offers the first four suggestions that have a reason', () => {
  const reasons = ['12 notes', ' ', undefined, ' 9 notes ', '3 notes', '2 notes', '1 note']
  const panes = suggestionPanes(
    reasons.map((reason, index) => ({ key: `${index}`, label: '', prompt: '', reason })),
  )
  expect(panes.map(({ reason }) => reason)).toEqual(['12 notes', '9 notes', '3 notes', '2 notes'])
})
