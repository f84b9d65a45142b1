import { expect, test } from 'vitest'
import { savedTimeIn } from './savedTime'

// A Sunday in UTC, but already Monday in Auckland.
const now = new Date('2026-12-27T17:00:00Z')
const clock = { now, zone: 'UTC', dayFirst: true }

test.each([
  ['What did I save last week?', 'last week', '2026-12-14', '2026-12-21'],
  ['What did I save about Lisbon this month?', 'this month', '2026-12-01', '2027-01-01'],
  ['Notes from last year', 'last year', '2025-01-01', '2026-01-01'],
  ['What did I write in the last 3 days?', 'in the last 3 days', '2026-12-24', '2026-12-28'],
  ['What did I save yesterday?', 'yesterday', '2026-12-26', '2026-12-27'],
  ['Yesterday?', 'Yesterday', '2026-12-26', '2026-12-27'],
  ['What did I add last weekend?', 'last weekend', '2026-12-19', '2026-12-21'],
  ['What did I add this weekend?', 'this weekend', '2026-12-26', '2026-12-28'],
  ['What did I save on Monday?', 'on Monday', '2026-12-21', '2026-12-22'],
  ['What did I save on Sunday?', 'on Sunday', '2026-12-20', '2026-12-21'],
  ['What did I save on Friday last week?', 'on Friday last week', '2026-12-18', '2026-12-19'],
  ['What did I save on 5 November?', 'on 5 November', '2026-11-05', '2026-11-06'],
  ['What did I save from 24 to 31 December?', '24 to 31 December', '2026-12-24', '2027-01-01'],
  ['What did I write in March?', 'in March', '2026-03-01', '2026-04-01'],
  ['What did I save about soup since Monday?', 'since Monday', '2026-12-21', '2026-12-28'],
  ['Notes since last week', 'since last week', '2026-12-14', '2026-12-28'],
  ['Notes from the past two weeks', 'past two weeks', '2026-12-13', '2026-12-28'],
])('finds the period in "%s"', (question, period, start, end) => {
  const midnight = (day: string) => `${day}T00:00:00.000Z`
  const found = savedTimeIn(question, clock)
  expect(found).toMatchObject({ period, start: midnight(start), end: midnight(end) })
})

test.each([
  'Where did we eat last week?',
  'What is planned for tomorrow?',
  'What did I write about the party on Saturday?',
  'How do I keep tomatoes in December?',
  'What did I save?',
])('doesn’t take "%s" as a question about when notes were saved', (question) =>
  expect(savedTimeIn(question, clock)).toBeNull(),
)

test('uses the days of the person’s time zone', () => {
  const found = savedTimeIn('What did I save today?', { ...clock, zone: 'Pacific/Auckland' })
  expect(found?.start).toBe('2026-12-27T11:00:00.000Z')
})
