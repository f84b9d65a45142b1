import type { ReadingState } from '@fendles/client/phone-calendar/readingFacts'
import type { PhoneConnection } from '@fendles/client/reads/events/phoneConnection'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import {
  type ConnectionFacts,
  connectionState,
  firstReadingWording,
  needsAttention,
  statusLine,
} from './connectionState'

const NOW = Date.parse('2026-12-23T11:00:00Z')
const connection: PhoneConnection = {
  id: 'connection',
  status: 'active',
  statusDetail: null,
  label: null,
  readerDevice: 'phone',
  lastSyncedAt: '2026-12-23T10:30:00.000Z',
  copyShape: null,
  settings: defaultConnectionSettings(),
}
const reading: ReadingState = {
  isReading: false,
  count: null,
  saving: null,
  finishedAt: null,
  failure: null,
}
const failure = { at: '', reason: 'store', detail: null } as const
const facts: ConnectionFacts = { connection, isReader: true, permission: 'allowed', reading }

test.each<[string, Partial<ConnectionFacts>, string]>([
  ['loading', { connection: undefined }, 'the connection hasn’t been read yet'],
  ['not_connected', { connection: null, isReader: undefined }, 'there is no connection'],
  [
    'not_connected',
    { connection: { ...connection, status: 'disconnected' } },
    'the calendar was disconnected',
  ],
  ['loading', { isReader: undefined }, 'it isn’t known yet which phone reads the calendar'],
  ['other_phone', { isReader: false, permission: 'denied' }, 'another phone reads its calendar'],
  ['loading', { permission: undefined }, 'the permission isn’t known yet'],
  ['no_access', { permission: 'write_only' }, 'the app may only add events'],
  ['ready', { reading: undefined }, 'the app has full access'],
])('the state is “$0” if $2', (kind, changes) => {
  expect(connectionState({ ...facts, ...changes }).kind).toBe(kind)
})

test.each<[string, Partial<PhoneConnection>, ReadingState | undefined, string | null, boolean]>([
  [
    'the status line says when this phone read the calendar',
    {},
    { ...reading, finishedAt: '2026-12-23T10:59:30Z' },
    'just now',
    false,
  ],
  [
    'the status line says when the calendar was read, even if that was before the app was reinstalled',
    {},
    reading,
    '30 min ago',
    false,
  ],
  [
    'the status line shows no time if the last reading failed before the app was reinstalled',
    { status: 'error' },
    reading,
    'Not refreshed yet',
    false,
  ],
  [
    'the status line is empty while the state of the reading is loading',
    {},
    undefined,
    null,
    false,
  ],
  ['the status line reports a failure', {}, { ...reading, failure }, 'didn’t answer', true],
  [
    'the status line shows the progress of a new reading instead of the last failure',
    {},
    { ...reading, failure, isReading: true },
    'Reading your',
    false,
  ],
  [
    'the status line asks for an update if a newer app has changed the connection',
    { copyShape: 2 },
    { ...reading, isReading: true },
    'Update',
    true,
  ],
])('%s', (_title, changes, latestReading, words, isTrouble) => {
  const local = { connection: { ...connection, ...changes }, reading: latestReading }
  const line = statusLine(local, NOW, 'UTC')
  expect('text' in line ? line.text : null).toEqual(words && expect.stringContaining(words))
  expect(needsAttention({ kind: 'ready', ...local })).toBe(isTrouble)
})

test('the list of connections only mentions the first reading', () => {
  const running = { ...reading, isReading: true, count: 12 }
  const state = connectionState({ ...facts, reading: running })
  expect(firstReadingWording(state)).toBe('Reading your calendars… 12 events')
  const settings = { ...connection.settings, firstReadAt: connection.lastSyncedAt }
  const later = { ...facts, connection: { ...connection, settings }, reading: running }
  expect(firstReadingWording(connectionState(later))).toBeNull()
})
