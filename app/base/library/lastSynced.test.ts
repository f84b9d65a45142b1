import { expect, test } from 'vitest'
import { syncedAgoPhrase, syncedAgoUpdateTimes } from './lastSynced'

const HOUR = 60

test.each([
  ['5 min ago', 5],
  ['3 hr ago', 3 * HOUR],
  ['2 days ago', 2 * 24 * HOUR],
])('says “%s” on a page that has stayed open', (phrase, minutes) => {
  const now = minutes * 60_000
  const lastChange = Math.max(...syncedAgoUpdateTimes(0).filter((time) => time <= now))
  expect(syncedAgoPhrase(lastChange)).toBe(phrase)
})
