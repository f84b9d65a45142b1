import type { CalendarEntry } from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import { calendarIdsInSettings, withListedCalendars } from './calendarList'
import type { ListedCalendar } from './phoneCalendarPort'

const listed = (id: string, title: string, rest: Partial<ListedCalendar> = {}): ListedCalendar => ({
  id,
  title,
  colour: '#f00',
  readOnly: false,
  type: 'caldav',
  sourceName: 'iCloud',
  ...rest,
})
const shownAndGone = (calendars: Record<string, CalendarEntry>) =>
  Object.fromEntries(Object.entries(calendars).map(([id, { shown, gone }]) => [id, [shown, gone]]))

test('a hidden calendar that disappears and comes back with a new id is still hidden', () => {
  // Calendars with birthdays are hidden at first.
  const birthdays = listed('b', 'Birthdays', { type: 'birthdays' })
  const first = withListedCalendars({}, [listed('a', 'Home'), birthdays])
  expect(shownAndGone(first)).toEqual({ a: [true, false], b: [false, false] })
  expect(withListedCalendars(first, [listed('a', 'Home'), birthdays])).toBe(first)

  const homeHidden = { ...first, a: { ...(first.a as CalendarEntry), shown: false } }
  const without = withListedCalendars(homeHidden, [])
  expect(shownAndGone(without)).toEqual({ a: [false, true], b: [false, true] })
  expect(withListedCalendars(without, [])).toBe(without)

  const back = [listed('new', 'Home'), listed('other', 'Home', { sourceName: 'Work' })]
  expect([...calendarIdsInSettings(without, back)]).toEqual([
    ['new', 'a'],
    ['other', 'other'],
  ])
  expect(shownAndGone(withListedCalendars(without, back))).toEqual({
    a: [false, false],
    other: [true, false],
    b: [false, true],
  })
})
