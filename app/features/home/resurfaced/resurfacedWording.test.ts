import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { madeWording, whyNow } from './resurfacedWording'

const TODAY = { today: '2026-03-05', zone: 'Europe/Berlin' }

test.each([
  ['2026-03-05', 'Travel', 'travel today'],
  // In Berlin, this is already March 6.
  ['2026-03-05T23:30:00Z', 'Travel', 'travel tomorrow'],
  ['2026-03-11', 'Travel', 'travel in 6 days'],
  ['2026-03-15', 'Travel', 'travel in a week'],
  ['2026-03-26', null, 'in 3 weeks'],
  [null, 'Travel', 'travel is active again'],
])(
  'for a note with the date %s on the fendle %s, the reason to show it now is "%s"',
  (comingAt, fendleName, words) => {
    expect(whyNow({ id: idFrom('a'), comingAt, fendleName }, TODAY)).toBe(words)
  },
)

test.each([
  ['2025-10-31T23:30:00Z', 'From November'],
  ['2025-04-02T10:00:00Z', 'From April'],
  ['2025-03-30T10:00:00Z', 'From 2025'],
])('describes a note created at %s as %s', (createdAt, words) => {
  expect(madeWording(createdAt, TODAY)).toBe(words)
})
