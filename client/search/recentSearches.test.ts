import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { readOnce } from '../reads/makeRead'
import {
  changeRecentSearches,
  parseRecentSearches,
  type RecentSearchChange,
  recentSearchesRead,
} from './recentSearches'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

const change = (what: RecentSearchChange) => changeRecentSearches({ db, userId: TEST_USER }, what)
const searches = async () => parseRecentSearches(await readOnce(db, recentSearchesRead()))

test('keeps the latest searches, each only once', async () => {
  expect(await searches()).toEqual([])
  for (const submit of ['London', 'paris', '  ', ' Paris ']) await change({ submit })
  expect(await searches()).toEqual(['Paris', 'London'])
  // Only the exact text is removed.
  await change({ remove: 'paris' })
  expect(await searches()).toEqual(['Paris', 'London'])
  await change({ remove: 'Paris' })
  expect(await searches()).toEqual(['London'])

  await Promise.all(Array.from({ length: 20 }, (_, n) => change({ submit: `search ${n}` })))
  expect(await searches()).toHaveLength(20)
  expect(await searches()).not.toContain('London')
})

test('an unreadable list of searches can be cleared, and another account can’t add to the list', async () => {
  await db.execute(Sql`UPDATE client_state SET value = '[1]' WHERE name = 'recent_searches'`)
  await expect(change({ submit: 'tea' })).rejects.toThrow()
  await change({ clear: true })
  expect(await searches()).toEqual([])
  await expect(
    changeRecentSearches({ db, userId: idFrom('somebody else') }, { submit: 'tea' }),
  ).rejects.toThrow()
})
