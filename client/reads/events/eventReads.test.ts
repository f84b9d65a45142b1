import { idFrom } from '@fendles/core/ids/recordId'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, thingRow } from '../../database/testRows'
import { type Read, readOnce } from '../makeRead'
import { eventSeriesInWindowRead, occurrenceRowsRead } from './eventReads'

const MAY = { from: '2026-05-01T00:00:00.000Z', to: '2026-06-01T00:00:00.000Z' }
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const event = (
    id: string,
    starts_at: string | null,
    ends_at: string | null = null,
    row: Partial<NewRow<typeof things>> = {},
  ) => thingRow({ id, kind: 'event', starts_at, ends_at, ...row })
  const time = (day: string) => `2026-${day}T00:00:00.000000Z`
  const weekly = { repeat_rule: 'FREQ=WEEKLY' }
  await addRows(db, things, [
    event('moved occurrence', time('05-09'), null, {
      occurrence_of: idFrom('weekly'),
      occurrence_start: '2026-05-08',
      overridden: ['startsAt'],
    }),
    event('hidden occurrence', null, null, {
      occurrence_of: idFrom('weekly'),
      hidden_in_fendles: true,
    }),
    event('weekly', time('01-02'), null, { ...weekly, all_day: true }),
    // Starts at midnight local time. In Tokyo, that is still 31 May in UTC.
    event('a day later', time('06-01'), null, weekly),
    event('ended', time('01-01'), null, { ...weekly, repeat_until: time('04-30') }),
    event('ends in May', time('01-01'), null, { ...weekly, repeat_until: time('05-01') }),
    event('next month', time('06-02'), null, weekly),
  ])
})
afterAll(() => db.close())

const idsOf = async (read: Read<{ id: string }>) =>
  (await readOnce(db, read)).map(({ id }) => id).sort()

test('finds the series that may take place in a month, and their changed occurrences', async () => {
  expect(await idsOf(eventSeriesInWindowRead(MAY))).toEqual([
    'a day later',
    'ends in May',
    'weekly',
  ])
  expect(await idsOf(occurrenceRowsRead(['weekly', 'ended']))).toEqual([
    'hidden occurrence',
    'moved occurrence',
  ])
})
