import { expect, test } from 'vitest'
import { mergeFields } from './calendarFieldMerge'
import { fieldsSpan, normalizeFields, type SyncedFields, sameKeyValue } from './calendarFields'

const NINE = '2024-05-01T09:00:00.000Z'
const TEN = '2024-05-01T10:00:00.000Z'
const TWO = '2024-05-01T14:00:00.000Z'
const FOUR = '2024-05-01T16:00:00.000Z'

const timed: SyncedFields = {
  name: 'Choir',
  allDay: false,
  location: null,
  link: null,
  startsAt: NINE,
  endsAt: TEN,
  startDay: null,
  endDay: null,
}
const wholeDay = {
  ...timed,
  allDay: true,
  startsAt: null,
  endsAt: null,
  startDay: '2024-05-01',
  endDay: '2024-05-01',
}

test('normalizes names, times and blank texts', () => {
  const stated = { name: ' \n ', startsAt: '2024-05-01T11:00:00+02:00', endsAt: 'later', link: ' ' }
  expect(normalizeFields(stated)).toEqual({
    ...timed,
    name: 'Untitled event',
    startsAt: NINE,
    endsAt: 'later',
  })
  expect(normalizeFields({ name: null }).name).toBeNull()
  expect(normalizeFields({ name: `${'a'.repeat(199)}  b` }).name).toHaveLength(199)
  expect(normalizeFields({ name: `${'a'.repeat(199)}🎉` }).name).toBe('a'.repeat(199))
})

test.each([
  ['a missing end equals an end one hour after the start', timed, { ...timed, endsAt: null }, true],
  [
    'a missing end differs from an end that isn’t one hour after the start',
    { ...timed, endsAt: '2024-05-01T09:59:00.000Z' },
    { ...timed, endsAt: null },
    false,
  ],
  [
    'a missing end differs from any end if the starts differ',
    timed,
    { ...timed, startsAt: TEN, endsAt: null },
    false,
  ],
  [
    'a missing end of an all-day event differs from any end',
    { ...wholeDay, endsAt: TEN },
    wholeDay,
    false,
  ],
])('%s', (_case, a, b, agree) => {
  expect(sameKeyValue(a, b, 'endsAt')).toBe(agree)
  expect(sameKeyValue(b, a, 'endsAt')).toBe(agree)
})

const renamed = { ...timed, name: 'Band' }
const placed = { ...timed, location: 'Town hall' }
const early = '2024-04-01T10:00:00.000000Z'
const late = '2024-04-02T10:00:00.000000Z'
const copies = {
  base: timed,
  libraryFields: timed,
  store: timed,
  libraryUpdatedAt: late,
  storeModifiedAt: early,
  readOnly: false,
}
const nothing = { toLibrary: {}, toStore: {}, conflicts: [] }

test.each([
  ['nothing has changed', {}, { ...nothing, next: timed }],
  [
    'only the phone’s copy has changed',
    { store: placed },
    { ...nothing, next: placed, toLibrary: { location: 'Town hall' } },
  ],
  [
    'only the library’s copy has changed',
    { libraryFields: renamed },
    { ...nothing, next: renamed, toStore: { name: 'Band' } },
  ],
  [
    'each copy has a different changed field',
    { libraryFields: renamed, store: placed },
    {
      conflicts: [],
      next: { ...placed, name: 'Band' },
      toLibrary: { location: 'Town hall' },
      toStore: { name: 'Band' },
    },
  ],
  [
    'both changed the same field, the library later',
    { libraryFields: renamed, store: { ...timed, name: 'Orchestra' } },
    { ...nothing, next: renamed, toStore: { name: 'Band' }, conflicts: ['name'] },
  ],
  [
    'both changed the same field, the phone later',
    {
      libraryFields: renamed,
      store: { ...timed, name: 'Orchestra' },
      libraryUpdatedAt: early,
      storeModifiedAt: late,
    },
    {
      ...nothing,
      next: { ...timed, name: 'Orchestra' },
      toLibrary: { name: 'Orchestra' },
      conflicts: ['name'],
    },
  ],
  [
    'they differ and it isn’t known which one has changed',
    { base: {}, libraryFields: renamed },
    { ...nothing, next: renamed, toStore: { name: 'Band' }, conflicts: ['name'] },
  ],
  [
    'the library changed, but the phone’s calendar is read-only',
    { libraryFields: renamed, readOnly: true },
    { ...nothing, next: timed, toLibrary: { name: 'Choir' } },
  ],
  [
    'the phone shortened the event and the library then moved it',
    {
      libraryFields: { ...timed, startsAt: TWO, endsAt: FOUR },
      store: { ...timed, endsAt: '2024-05-01T09:30:00.000Z' },
    },
    {
      next: { ...timed, startsAt: TWO, endsAt: FOUR },
      toLibrary: {},
      toStore: { startsAt: TWO, endsAt: FOUR },
      conflicts: ['allDay', 'startsAt', 'endsAt', 'startDay', 'endDay'],
    },
  ],
  [
    'the library made the event all-day',
    { libraryFields: wholeDay },
    {
      ...nothing,
      next: wholeDay,
      toStore: {
        allDay: true,
        startsAt: null,
        endsAt: null,
        startDay: '2024-05-01',
        endDay: '2024-05-01',
      },
    },
  ],
])('merges the copies of an event if %s', (_case, changes, merged) => {
  expect(mergeFields({ ...copies, ...changes })).toEqual(merged)
})

test('returns the start and end of an event', () => {
  const hours = (fields: Partial<SyncedFields>) => {
    const span = fieldsSpan(fields, 'America/New_York')
    return span && (span.end - span.start) / 3_600_000
  }
  expect(fieldsSpan(timed, 'UTC')).toEqual({ start: Date.parse(NINE), end: Date.parse(TEN) })
  // The clocks went forward on this day.
  expect(hours({ allDay: true, startDay: '2024-03-10' })).toBe(23)
  expect(hours({ ...timed, startsAt: TEN, endsAt: NINE })).toBe(0)
  expect(hours({ startsAt: 'soon' })).toBeNull()
})
