import { idFrom } from '@fendles/core/ids/recordId'
import { account_layouts } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { addRows } from '../database/testRows'
import { MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { accountLayoutRead, accountLayoutValue } from './accountLayout'
import { readRecentActivity, recordActivity } from './activityLog'
import { readOnce } from './makeRead'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

test('keeps the 20 latest activities, only on this device', async () => {
  for (let n = 1; n <= 25; n++) await recordActivity(db, { kind: 'search', label: `${n}` })
  await recordActivity(db, { kind: 'open', label: 'Soup', noteId: idFrom('soup'), resultCount: 3 })
  const activities = await readRecentActivity(db)
  expect(activities.map(({ label }) => label)).toEqual([
    'Soup',
    ...Array.from({ length: 19 }, (_, n) => `${25 - n}`),
  ])
  expect(activities[0]).toMatchObject({ noteId: 'soup', resultCount: 3 })
  expect(await db.getAll(Sql`SELECT id FROM activity_log`)).toHaveLength(20)
  expect(await db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
})

test('entries made while the clock was fast don’t push out later ones', async () => {
  vi.useFakeTimers({ now: Date.now() + 3_600_000, toFake: ['Date'] })
  for (let n = 1; n <= 20; n++) await recordActivity(db, { kind: 'search', label: `${n}` })
  vi.useRealTimers()
  await recordActivity(db, { kind: 'search', label: 'now' })
  expect((await readRecentActivity(db, 2)).map(({ label }) => label)).toEqual(['now', '20'])
})

test.each([
  ['reads a layout stored as an object', { order: ['tasks'] }, { order: ['tasks'] }],
  ['ignores a layout stored as a list', [1], null],
  ['ignores a layout stored as a number', 7, null],
  ['ignores a layout stored as null', 'null', null],
])('%s', async (_outcome, value, expected) => {
  const name = JSON.stringify(value)
  await addRows(db, account_layouts, [{ id: name, user_id: TEST_USER, name, value }])
  expect(accountLayoutValue(await readOnce(db, accountLayoutRead(name)))).toEqual(expected)
  expect(accountLayoutValue([])).toBeNull()
})
