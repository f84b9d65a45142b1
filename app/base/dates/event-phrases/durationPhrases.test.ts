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
  ['2h75', null, ''],
  ['2 hours ago', null, ''],
  ['3 weeks', null, ''],
  ['0 min', null, ''],
  ['400 hours', null, ''],
])('reads the duration at the start of %j', (text, minutes, words) => {
  const duration = minutes === null ? null : { minutes, length: words.length }
  expect(readDurationPhrase(text)).toEqual(duration)
})

test.each([
  ['dinner for 2 hours', 'for 2 hours'],
  ['in 2 hours, for 10 min', 'for 10 min'],
  ['call1h30', null],
])('finds the duration in %j', (text, words) => {
  const found = findDurationPhrase(text)
  expect(found && text.slice(found.start, found.end)).toBe(words)
})
