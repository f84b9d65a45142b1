import { Sql } from '@fendles/core/schema/sql'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { connectPhoneCalendar, disconnectPhoneCalendar } from '../writes/events/phoneCalendar'
import { CONNECTING_FACT } from '../writes/events/phoneCalendarFacts'
import { runWrite, type Write } from '../writes/runWrite'
import { createPhoneReader } from './phoneReader'
import { connectCalendarReader, requestCalendarRead } from './requestCalendarRead'
import { createSimulatedCalendar } from './simulatedCalendar'

let db: TestLibrary
let now: number
let waiting: number
const { port, calendarApp } = createSimulatedCalendar({ zone: () => 'UTC' })
calendarApp.setPermission('allowed')
calendarApp.addCalendar({ title: 'Home' })
const list = vi.spyOn(port, 'listCalendars')
const send = vi.fn(async () => {})
const refresh = vi.fn(async () => true)

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

function openReader({ installId = 'phone', isReady = true } = {}) {
  return createPhoneReader({
    library: { phase: 'ready', db, write },
    phone: port,
    now: () => now,
    zone: () => 'UTC',
    pause: async () => {},
    installId: async () => installId,
    isReady: async () => isReady,
    shownDays: () => [],
    countWaiting: async () => waiting,
    send,
    refresh,
    onError: (error) => {
      throw error
    },
  })
}

beforeEach(async () => {
  now = Date.parse('2026-03-02T08:00:00Z')
  waiting = 0
  vi.clearAllMocks()
  db = await openTestLibrary()
  await write(connectPhoneCalendar, {
    installId: 'phone',
    label: null,
    settingsFrom: defaultConnectionSettings,
  })
  await db.execute(Sql`DELETE FROM client_state WHERE name = ?`, [CONNECTING_FACT])
})
afterEach(() => db.close())

test('several requests during a reading start only one more reading', async () => {
  const reader = openReader()
  const first = reader.request('front')
  await Promise.all([
    first,
    reader.request('timer'),
    reader.request('edit'),
    reader.request('front'),
  ])
  expect(list).toHaveBeenCalledTimes(2)
})

test('opening a calendar screen doesn’t read again within a minute, unless the clock was set back', async () => {
  const reader = openReader()
  await reader.request('front')
  now += 30_000
  await reader.request('front')
  expect(list).toHaveBeenCalledTimes(1)
  // The timer reads at any time.
  await reader.request('timer')
  now -= 3_600_000
  await reader.request('front')
  expect(list).toHaveBeenCalledTimes(3)
})

test('reads as soon as the reader is connected if that was requested earlier', async () => {
  await requestCalendarRead('front')
  const reader = openReader()
  connectCalendarReader(reader.request)
  await expect.poll(() => list.mock.calls.length).toBe(1)
  connectCalendarReader(null)
  await reader.stop()
})

test('reads in the background only if the library is up to date', async () => {
  const reader = openReader()
  refresh.mockResolvedValueOnce(false)
  await reader.request('background')
  expect(list).not.toHaveBeenCalled()
  await reader.request('background')
  expect(list).toHaveBeenCalledTimes(1)
})

test('reads without sending changes first if more than 200 are waiting', async () => {
  const reader = openReader()
  waiting = 201
  await reader.request('edit')
  expect(list).toHaveBeenCalledTimes(1)
  expect(send).not.toHaveBeenCalled()
})

test.each([
  ['the calendar is connected on another device', () => openReader({ installId: 'tablet' })],
  ['the library is still downloading', () => openReader({ isReady: false })],
  [
    'the calendar is disconnected',
    async () => {
      await write(disconnectPhoneCalendar, 'keep')
      return openReader()
    },
  ],
  [
    'the server hasn’t confirmed the calendar connection',
    async () => {
      await db.execute(Sql`INSERT INTO client_state (name, value) VALUES (?, 'op')`, [
        CONNECTING_FACT,
      ])
      return openReader()
    },
  ],
  [
    'the calendar connection has the format of a newer app version',
    async () => {
      await db.execute(Sql`UPDATE connections SET copy_shape = 2`)
      return openReader()
    },
  ],
])('nothing is read while %s', async (_why, open) => {
  const reader = await open()
  await reader.request('retry')
  expect(list).not.toHaveBeenCalled()
})
