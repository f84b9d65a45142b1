import { expect, test } from 'vitest'
import { type WhenSpan, wholeDaySpan } from './whenSpan'
import {
  chipDayWording,
  chipWording,
  dayRowValue,
  longDayWording,
  minuteClockWording,
  minuteRangeWording,
  pageLineWording,
  shortDayWording,
  spokenSpan,
  timeRowWording,
} from './whenWording'

const TODAY = '2024-05-01'

test.each([
  [0, '12am'],
  [720, '12pm'],
  [1500, '1am'],
  [-60, '11pm'],
  [Number.NaN, ''],
])('minute %d is %j', (minute, wording) => {
  expect(minuteClockWording(minute)).toBe(wording)
  expect(minuteRangeWording(minute)).toBe(wording)
})

test.each([
  [TODAY, TODAY, 'Today', 'Wed 1 May', 'Wednesday 1 May'],
  ['2024-05-03', TODAY, 'Fri 3', 'Fri 3 May', 'Friday 3 May'],
  ['2024-06-03', TODAY, 'Mon 3 Jun', 'Mon 3 Jun', 'Monday 3 June'],
  ['2025-05-03', TODAY, 'Sat 3 May 2025', 'Sat 3 May 2025', 'Saturday 3 May 2025'],
  ['2024-05-03', 'unknown', 'Fri 3 May 2024', 'Fri 3 May 2024', 'Friday 3 May 2024'],
  ['2024-02-30', TODAY, '2024-02-30', '2024-02-30', '2024-02-30'],
])('writes the day %s, if today is %s, as "%s"', (day, today, chip, short, long) => {
  const wording = [chipDayWording, shortDayWording, longDayWording].map((word) => word(day, today))
  expect(wording).toEqual([chip, short, long])
})

type Wording = { chip: string; time: string; day: string; page: string; spoken: string }

test.each<[string, WhenSpan, Wording]>([
  [
    'on one day',
    { startDay: '2024-05-03', startMinute: 540, endDay: '2024-05-03', endMinute: 600 },
    {
      chip: 'Fri 3, 9–10am',
      time: '9–10am',
      day: 'Fri 3 May',
      page: 'Friday 3 May · 9–10am',
      spoken: 'Friday 3 May, 9 to 10am',
    },
  ],
  [
    'that ends after midnight',
    { startDay: '2024-05-03', startMinute: 1320, endDay: '2024-05-04', endMinute: 60 },
    {
      chip: 'Fri 3, 10pm – Sat 4, 1am',
      time: '10pm – Sat 4, 1am',
      day: 'Fri 3 May – Sat 4 May',
      page: 'Friday 3 May, 10pm – Saturday 4 May, 1am',
      spoken: 'Friday 3 May, 10pm to Saturday 4 May, 1am',
    },
  ],
  [
    'that ends at midnight',
    { startDay: '2024-05-03', startMinute: 1380, endDay: '2024-05-04', endMinute: 0 },
    {
      chip: 'Fri 3, 11pm–12am',
      time: '11pm–12am',
      day: 'Fri 3 May',
      page: 'Friday 3 May · 11pm–12am',
      spoken: 'Friday 3 May, 11pm to 12am',
    },
  ],
  [
    'from midnight to midnight',
    { startDay: '2024-05-03', startMinute: 0, endDay: '2024-05-04', endMinute: 0 },
    {
      chip: 'Fri 3, 12am–12am',
      time: '12am–12am',
      day: 'Fri 3 May',
      page: 'Friday 3 May · 12am–12am',
      spoken: 'Friday 3 May, 12am to 12am',
    },
  ],
  [
    'on several days of one month',
    wholeDaySpan('2025-03-03', '2025-03-05'),
    {
      chip: 'Mon 3 Mar 2025 – Wed 5 Mar 2025',
      time: 'all day',
      day: 'Mon 3 Mar 2025 – Wed 5 Mar 2025',
      page: 'Monday 3 – Wednesday 5 March 2025 · all day',
      spoken: 'Monday 3 to Wednesday 5 March 2025, all day',
    },
  ],
  [
    'on days of two months',
    wholeDaySpan('2024-05-31', '2024-06-01'),
    {
      chip: 'Fri 31 – Sat 1 Jun',
      time: 'all day',
      day: 'Fri 31 May – Sat 1 Jun',
      page: 'Friday 31 May – Saturday 1 June · all day',
      spoken: 'Friday 31 May to Saturday 1 June, all day',
    },
  ],
])('writes the time of an event %s', (_span, span, wording) => {
  expect({
    chip: chipWording(span, TODAY),
    time: timeRowWording(span, TODAY),
    day: dayRowValue(span, TODAY),
    page: pageLineWording(span, TODAY),
    spoken: spokenSpan(span, TODAY),
  }).toEqual(wording)
})

test('shows only the start of an event without an end', () => {
  // An event without an end gets the default length.
  const span = { startDay: '2024-05-03', startMinute: 540, endDay: '2024-05-03', endMinute: 600 }
  expect(chipWording(span, TODAY, true)).toBe('Fri 3, 9am')
  expect(timeRowWording(span, TODAY, true)).toBe('9am')
  expect(pageLineWording(span, TODAY, true)).toBe('Friday 3 May · 9am')
})
