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
  ['not read yet', { connection: undefined }, 'loading'],
  ['missing', { connection: null, isReader: undefined }, 'not_connected'],
  ['disconnected', { connection: { ...connection, status: 'disconnected' } }, 'not_connected'],
  ['read by an unknown phone', { isReader: undefined }, 'loading'],
  [
    'read by another phone, without access here',
    { isReader: false, permission: 'denied' },
    'other_phone',
  ],
  ['unknown access', { permission: undefined }, 'loading'],
  ['access only for adding events', { permission: 'write_only' }, 'no_access'],
  ['full access', { reading: undefined }, 'ready'],
])('finds the state of a connection: %s', (_name, known, kind) => {
  expect(connectionState({ ...facts, ...known }).kind).toBe(kind)
})

test.each<[string, Partial<PhoneConnection>, ReadingState | undefined, string | null, boolean]>([
  ['read by this phone', {}, { ...reading, finishedAt: '2026-12-23T10:59:30Z' }, 'just now', false],
  ['read before this install', {}, reading, '30 min ago', false],
  ['never read completely', { status: 'error' }, reading, 'Not refreshed yet', false],
  ['not known yet', {}, undefined, null, false],
  ['failed', {}, { ...reading, failure }, 'didn’t answer', true],
  [
    'being read again after a failure',
    {},
    { ...reading, failure, isReading: true },
    'Reading your',
    false,
  ],
  ['written by a newer app', { copyShape: 2 }, { ...reading, isReading: true }, 'Update', true],
])('shows the status of a calendar: %s', (_name, known, state, words, isTrouble) => {
  const here = { connection: { ...connection, ...known }, reading: state }
  const line = statusLine(here, NOW, 'UTC')
  expect('text' in line ? line.text : null).toEqual(words && expect.stringContaining(words))
  expect(needsAttention({ kind: 'ready', ...here })).toBe(isTrouble)
})

test('the list of connections only mentions the first reading', () => {
  const running = { ...reading, isReading: true, count: 12 }
  const state = connectionState({ ...facts, reading: running })
  expect(firstReadingWording(state)).toBe('Reading your calendars… 12 events')
  const settings = { ...connection.settings, firstReadAt: connection.lastSyncedAt }
  const later = { ...facts, connection: { ...connection, settings }, reading: running }
  expect(firstReadingWording(connectionState(later))).toBeNull()
})
