import { expect, test } from 'vitest'
import { needsReading, readingStateOf } from './readingFacts'
import { failureWording, readingWording, refreshedWording } from './readingWording'

test.each([
  ['Reading your calendars…', null, null],
  ['Reading your calendars… 1 event', 1, null],
  ['Reading your calendars… 12,345 events', 12_345, null],
  // The number never exceeds the total.
  ['Saving your events… 120 of 120', 3000, { done: 150, total: 120 }],
])('describes the progress as "%s"', (words, count, saving) => {
  expect(readingWording({ count, saving })).toBe(words)
})

test.each([
  ['2026-03-10T12:00:30Z', 'just now'],
  ['2026-03-10T11:01:00Z', '59 min ago'],
  ['2026-03-10T10:30:00Z', '1 hour ago'],
  ['2026-03-10T01:00:00Z', '11 hours ago'],
  ['2026-03-09T22:00:00Z', 'yesterday'],
  ['2026-03-05T12:00:00Z', 'Thursday'],
  ['2026-03-03T12:00:00Z', '3 Mar'],
  ['2025-09-03T12:00:00Z', '3 Sep'],
])('describes the time of a reading at %s as "%s"', (finishedAt, words) => {
  const now = Date.parse('2026-03-10T12:00:00Z')
  expect(refreshedWording(finishedAt, now, 'UTC')).toBe(`Refreshed ${words}`)
})

test('a reading that was running when the app was killed counts as interrupted', () => {
  const progress = { run: 'earlier', count: 12, saving: null }
  const { isReading, failure } = readingStateOf({ progress }, 'now')
  expect([isReading, failureWording(failure)?.text]).toEqual([
    false,
    'The last read was interrupted.',
  ])
  expect(readingStateOf({ progress }, 'earlier')).toMatchObject({ isReading: true, count: 12 })
  const finishedAt = '2026-03-10T12:00:00.000Z'
  expect(needsReading({ finishedAt, progress })).toBe(true)
  expect(needsReading({ finishedAt })).toBe(false)
})
