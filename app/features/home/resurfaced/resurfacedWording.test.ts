import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { madeWording, whyNow } from './resurfacedWording'

const TODAY = { today: '2026-03-05', zone: 'Europe/Berlin' }

test.each([
  ['an event today', '2026-03-05', 'Travel', 'travel today'],
  ['an event that is tomorrow in Berlin', '2026-03-05T23:30:00Z', 'Travel', 'travel tomorrow'],
  ['an event in 6 days', '2026-03-11', 'Travel', 'travel in 6 days'],
  ['an event in 10 days', '2026-03-15', 'Travel', 'travel in a week'],
  ['an event, but no fendle', '2026-03-26', null, 'in 3 weeks'],
  ['an active fendle, but no event', null, 'Travel', 'travel is active again'],
])('says why a note with %s is shown again', (_what, comingAt, fendleName, words) => {
  expect(whyNow({ id: idFrom('a'), comingAt, fendleName }, TODAY)).toBe(words)
})

test.each([
  ['2025-10-31T23:30:00Z', 'From November'],
  ['2025-04-02T10:00:00Z', 'From April'],
  ['2025-03-30T10:00:00Z', 'From 2025'],
])('in Berlin, describes a note created at %s as “%s”', (createdAt, words) => {
  expect(madeWording(createdAt, TODAY)).toBe(words)
})
