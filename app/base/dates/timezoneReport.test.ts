import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { writeFact } from '../library/libraryFacts'
import { connectPhoneClient, PhoneClientNotOpenError } from '../library/phoneClient'
import { ZONE_REPORT_FACT } from './reportedTimezone'
import { reportDeviceTimezoneIfNeeded, type TimezoneReportOptions } from './timezoneReport'

const CHECKED_AT = '2024-05-01T10:00:00.000Z'
const STORED = `{"timezone":"Europe/Berlin","locale":"en-GB","checkedAt":"${CHECKED_AT}"}`

let client: LibraryClient
const patchTimezone = vi.fn<TimezoneReportOptions['patchTimezone']>()
const sleep = vi.fn(async () => {})
const warn = vi.spyOn(console, 'warn')

beforeAll(async () => {
  client = await openTestClient()
})
afterAll(() => client.close())
beforeEach(() => {
  connectPhoneClient(client)
  patchTimezone.mockReset().mockResolvedValue(undefined)
  sleep.mockClear()
  warn.mockReset().mockReturnValue(undefined)
})

const store = (record: string) => writeFact(ZONE_REPORT_FACT, record, client)
const storedRecord = () => readLibraryFact(client.db, ZONE_REPORT_FACT)

/** Runs a check. `after` is the number of seconds since `CHECKED_AT`. */
function check(
  reason: 'launch' | 'active',
  { after = 60, zone = 'Europe/Berlin', locale = 'en-GB' } = {},
) {
  return reportDeviceTimezoneIfNeeded(reason, {
    getCalendars: () => [{ timeZone: zone }],
    getDeviceLocale: () => locale,
    patchTimezone,
    maxPatchAttempts: 4,
    sleep,
    now: () => new Date(Date.parse(CHECKED_AT) + after * 1000),
  })
}

test.each([
  ['checks the time zone at every launch', 'launch', {}, true],
  ['doesn’t check the time zone each time the app comes to the foreground', 'active', {}, false],
  ['doesn’t check the time zone twice a day', 'active', { after: 86_399 }, false],
  ['checks the time zone again after a day', 'active', { after: 86_400 }, true],
  [
    'doesn’t check a new time zone within a minute of the last check',
    'active',
    { after: 59, zone: 'Asia/Tokyo' },
    false,
  ],
  ['checks a new time zone after a minute', 'active', { after: 60, zone: 'Asia/Tokyo' }, true],
] as const)('%s', async (_rule, reason, phone, checked) => {
  await store(STORED)
  expect(await check(reason, phone)).toHaveProperty('checked', checked)
  const isStored = (await storedRecord()) !== STORED
  expect(isStored).toBe(checked)
})

test.each([
  [
    'reports nothing if the zone is the same and the locale is blank',
    { locale: ' ' },
    null,
    ['Europe/Berlin', 'en-GB'],
  ],
  [
    'reports a new zone without the locale',
    { zone: 'Asia/Tokyo' },
    ['Asia/Tokyo', undefined],
    ['Asia/Tokyo', 'en-GB'],
  ],
  [
    'reports a new locale together with the zone',
    { locale: 'de-DE' },
    ['Europe/Berlin', 'de-DE'],
    ['Europe/Berlin', 'de-DE'],
  ],
])('%s', async (_rule, phone, sent, [timezone, locale]) => {
  await store(STORED)
  expect(await check('launch', phone)).toEqual({ checked: true, reported: sent !== null, timezone })
  expect(patchTimezone.mock.calls).toEqual(sent ? [sent] : [])
  const checkedAt = '2024-05-01T10:01:00.000Z'
  expect(await storedRecord()).toBe(JSON.stringify({ timezone, locale, checkedAt }))
})

test.each([
  ['a refusal', 400, []],
  ['a server error', 503, [[2000], [4000], [8000]]],
  ['a network error', undefined, [[2000], [4000], [8000]]],
])('keeps the old time zone after %s', async (_failure, status, waits) => {
  await store(STORED)
  patchTimezone.mockRejectedValue(Object.assign(new Error('failed'), { status }))
  const result = await check('launch', { zone: 'Asia/Tokyo' })
  expect(result).toEqual({ checked: true, reported: false, timezone: 'Europe/Berlin' })
  expect(sleep.mock.calls).toEqual(waits)
  expect(await storedRecord()).toBe(STORED.replace('10:00:00', '10:01:00'))
  expect(warn).toHaveBeenCalledOnce()
})

test('stores the result in the library that was open at the start', async () => {
  await store(STORED)
  patchTimezone.mockImplementation(async () => connectPhoneClient(null))
  await check('launch', { zone: 'Asia/Tokyo' })
  expect(await storedRecord()).toContain('Asia/Tokyo')
})

test('never sends an offset as a time zone', async () => {
  await store(STORED)
  const result = await check('launch', { zone: '+05:30' })
  expect(result).toEqual({ checked: true, reported: false, timezone: 'Europe/Berlin' })
  expect(patchTimezone).not.toHaveBeenCalled()
  expect(warn).toHaveBeenCalledWith(expect.stringContaining('not a valid IANA'), '+05:30')
})

test.each(['null', '[]', '{"timezone":', '{"timezone":5}'])(
  'reports the time zone if the stored text is %s',
  async (text) => {
    await store(text)
    expect(await check('active')).toHaveProperty('reported', true)
  },
)

test('reports nothing without an open library', async () => {
  connectPhoneClient(null)
  await expect(check('launch')).rejects.toThrow(PhoneClientNotOpenError)
  expect(patchTimezone).not.toHaveBeenCalled()
})
