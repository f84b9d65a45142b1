import { expect, test } from 'vitest'
import { noteDateLineWithState } from './noteDateLine'

test.each([
  ['2026-03-02T08:41:00Z', 'open', 'en-GB', '2 March 2026 at 10:41'],
  ['2026-03-02T23:41:00Z', 'archived', 'de-DE', '3. März 2026 um 01:41 · Archived'],
  ['not a date', 'archived', 'en-GB', 'Archived'],
  ['not a date', 'open', 'en-GB', ''],
])(
  'in Athens, the date "%s", the status "%s" and the locale %s give "%s"',
  (createdAt, status, locale, words) => {
    expect(noteDateLineWithState({ createdAt, status }, 'Europe/Athens', locale)).toBe(words)
  },
)
