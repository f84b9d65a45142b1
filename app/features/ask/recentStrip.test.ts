import { expect, test } from 'vitest'
import { recentStrip } from './recentStrip'

const now = new Date('2026-03-12T00:30:00Z')

const chipsFor = (title: string, timeAt: string) =>
  recentStrip({ kind: 'threads', rows: [{ id: '1', title, timeAt }] }, now, 'Europe/London')?.chips

test.each([
  [
    'What should I cook tonight with leftovers',
    '2026-03-12T00:10:00Z',
    'What should I cook · Today',
  ],
  [
    'Donaudampfschifffahrtsgesellschaft',
    '2026-03-11T23:50:00Z',
    'Donaudampfschifffahrtsgesellschaft · Yesterday',
  ],
  ['What did I save about Harbour park?', '2026-03-12T00:10:00Z', 'Harbour park · Today'],
  ['What did I write about wine?', '2026-03-12T00:10:00Z', 'wine · Today'],
  ['Soup', '2026-03-09T12:00:00Z', 'Soup · Mon'],
  ['Soup', '2026-03-05T12:00:00Z', 'Soup · 5 Mar'],
])('labels the conversation "%s" from %s', (title, timeAt, label) => {
  expect(chipsFor(title, timeAt)).toEqual([{ id: '1', label }])
})

test('shows no strip if there are no conversations, and an empty strip if they can’t be read', () => {
  expect(recentStrip({ kind: 'empty' }, now, 'UTC')).toBeNull()
  expect(recentStrip({ kind: 'unavailable' }, now, 'UTC')).toEqual({ chips: [] })
})
