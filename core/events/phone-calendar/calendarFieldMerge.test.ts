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
  phoneFields: timed,
  libraryUpdatedAt: late,
  phoneModifiedAt: early,
  readOnly: false,
}
const nothing = { changesForLibrary: {}, changesForPhone: {} }

test.each([
  ['nothing has changed', {}, { ...nothing, mergedFields: timed }],
  [
    'only the phone’s copy has changed',
    { phoneFields: placed },
    { ...nothing, mergedFields: placed, changesForLibrary: { location: 'Town hall' } },
  ],
  [
    'only the library’s copy has changed',
    { libraryFields: renamed },
    { ...nothing, mergedFields: renamed, changesForPhone: { name: 'Band' } },
  ],
  [
    'each copy has a different changed field',
    { libraryFields: renamed, phoneFields: placed },
    {
      mergedFields: { ...placed, name: 'Band' },
      changesForLibrary: { location: 'Town hall' },
      changesForPhone: { name: 'Band' },
    },
  ],
  [
    'both changed the same field, the library later',
    { libraryFields: renamed, phoneFields: { ...timed, name: 'Orchestra' } },
    { ...nothing, mergedFields: renamed, changesForPhone: { name: 'Band' } },
  ],
  [
    'both changed the same field, the phone later',
    {
      libraryFields: renamed,
      phoneFields: { ...timed, name: 'Orchestra' },
      libraryUpdatedAt: early,
      phoneModifiedAt: late,
    },
    {
      ...nothing,
      mergedFields: { ...timed, name: 'Orchestra' },
      changesForLibrary: { name: 'Orchestra' },
    },
  ],
  [
    'they differ and it isn’t known which one has changed',
    { base: {}, libraryFields: renamed },
    { ...nothing, mergedFields: renamed, changesForPhone: { name: 'Band' } },
  ],
  [
    'the library changed, but the phone’s calendar is read-only',
    { libraryFields: renamed, readOnly: true },
    { ...nothing, mergedFields: timed, changesForLibrary: { name: 'Choir' } },
  ],
  [
    'the phone shortened the event and the library then moved it',
    {
      libraryFields: { ...timed, startsAt: TWO, endsAt: FOUR },
      phoneFields: { ...timed, endsAt: '2024-05-01T09:30:00.000Z' },
    },
    {
      mergedFields: { ...timed, startsAt: TWO, endsAt: FOUR },
      changesForLibrary: {},
      changesForPhone: { startsAt: TWO, endsAt: FOUR },
    },
  ],
  [
    'the library made the event all-day',
    { libraryFields: wholeDay },
    {
      ...nothing,
      mergedFields: wholeDay,
      changesForPhone: {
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
