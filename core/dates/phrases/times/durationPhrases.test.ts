import { expect, test } from 'vitest'
import { findDurationPhrase, readDurationPhrase } from './durationPhrases'

test.each([
  [', for an hour and a half tomorrow', 90, ', for an hour and a half'],
  ['for half an hour', 30, 'for half an hour'],
  ['for an hour', 60, 'for an hour'],
  ['2h30 run', 150, '2h30'],
  ['1.5 hours', 90, '1.5 hours'],
  ['1 hour and 15 minutes', 75, '1 hour and 15 minutes'],
  ['2 hours 5 men', 120, '2 hours'],
  ['45 mins', 45, '45 mins'],
])('reads the duration at the start of %j', (text, minutes, words) => {
  expect(readDurationPhrase(text)).toEqual({ minutes, length: words.length })
})

test.each(['2h75', '2 hours ago', '3 weeks', '0 min', '400 hours'])(
  'reads no duration from %j',
  (text) => {
    expect(readDurationPhrase(text)).toBeNull()
  },
)

test.each([
  ['dinner for 2 hours', 'for 2 hours'],
  ['in 2 hours, for 10 min', 'for 10 min'],
  ['call1h30', null],
])('the duration in %j is %j', (text, words) => {
  const found = findDurationPhrase(text)
  expect(found && text.slice(found.start, found.end)).toBe(words)
})
