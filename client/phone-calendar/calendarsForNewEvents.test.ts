import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import {
  calendarsForNewEvents,
  calendarsInOrder,
  shownWritableCalendars,
} from './calendarsForNewEvents'

const entry = { colour: '#1badf8', shown: true, readOnly: false, type: 'caldav', gone: false }
const settings = {
  ...defaultConnectionSettings(),
  calendars: {
    b: { ...entry, name: 'work' },
    a: { ...entry, name: 'Work' },
    school: { ...entry, name: 'Annedal', readOnly: true },
    old: { ...entry, name: 'Gone', gone: true },
    nameless: { ...entry, name: '  ' },
    hidden: { ...entry, name: 'Hidden', shown: false },
  },
}
const ids = (calendars: { id: string }[]) => calendars.map(({ id }) => id)

test('sorts calendars by name, read-only ones last', () => {
  expect(ids(calendarsInOrder(settings))).toEqual(['hidden', 'nameless', 'a', 'b', 'school'])
})

test('offers only visible, writable calendars for new events, and none before the phone’s calendar has been read', () => {
  expect(ids(shownWritableCalendars(settings))).toEqual(['nameless', 'a', 'b'])
  expect(calendarsForNewEvents({ status: 'active', settings })).toEqual([])
  const read = { ...settings, firstReadAt: '2026-12-23T11:00:00.000Z' }
  expect(ids(calendarsForNewEvents({ status: 'error', settings: read }))).toEqual([
    'nameless',
    'a',
    'b',
  ])
  expect(calendarsForNewEvents({ status: 'disconnected', settings: read })).toEqual([])
})
