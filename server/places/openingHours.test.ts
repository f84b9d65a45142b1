import { expect, test } from 'vitest'
import type { DataObject } from '../links/structuredData'
import { openingHours } from './openingHours'

const days = (dayOfWeek: unknown, opens: string, closes: string, rest = {}) => ({
  dayOfWeek,
  opens,
  closes,
  ...rest,
})

test.each<[string, DataObject, string[] | undefined]>([
  [
    'formats a text with days and hours',
    { openingHours: 'Mo-Fr 09:00-17:00' },
    ['Mon–Fri 09:00–17:00'],
  ],
  [
    'separates opening hours that share one text',
    { openingHours: 'Mo,We 9:00-12:00, Su 10:00-12:00' },
    ['Mon 09:00–12:00', 'Wed 09:00–12:00', 'Sun 10:00–12:00'],
  ],
  [
    'formats days that wrap around the end of the week',
    { openingHours: ['Sa-Mo 10:00-12:00'] },
    ['Mon 10:00–12:00', 'Sat–Sun 10:00–12:00'],
  ],
  [
    'puts the hours before and after a break on one line',
    { openingHours: ['Mo 09:00-12:00', 'Mo 13:00-17:00'] },
    ['Mon 09:00–12:00, 13:00–17:00'],
  ],
  [
    'recognizes days that are written out',
    { openingHours: 'Monday to Friday: 09:00-17:00' },
    ['Mon–Fri 09:00–17:00'],
  ],
  [
    'keeps opening hours as written if it doesn’t know their days',
    { openingHours: ['Weekdays 09:00-17:00', 'Summer, Sa 10:00-12:00'] },
    ['Weekdays 09:00-17:00', 'Summer, Sa 10:00-12:00'],
  ],
  [
    'formats structured hours whose days are one text',
    { openingHoursSpecification: days('Mo-Fr', '09:00', '17:00') },
    ['Mon–Fri 09:00–17:00'],
  ],
  [
    'converts times with AM and PM',
    { openingHoursSpecification: days('Friday', '12:30 PM', '12:00 am') },
    ['Fri 12:30–00:00'],
  ],
  [
    'keeps a text without hours as written',
    { openingHours: ['When the flag is out'] },
    ['When the flag is out'],
  ],
  [
    'formats structured hours, and leaves out those for special dates',
    {
      openingHoursSpecification: [
        days(['Monday', 'https://schema.org/Tuesday'], '08:00:00', '18:00:00'),
        days('Wednesday', '00:00', '23:59'),
        days('Thursday', '00:00', '00:00'),
        days('Friday', '10:00', '11:00', { validFrom: '2020-12-25' }),
      ],
    },
    ['Mon–Tue 08:00–18:00', 'Wed all day', 'Thu closed'],
  ],
  ['returns nothing if there are no opening hours', {}, undefined],
  [
    'returns nothing if all opening hours are invalid',
    { openingHours: [7, null], openingHoursSpecification: ['x', { dayOfWeek: 'Someday' }] },
    undefined,
  ],
])('%s', (_name, place, lines) => {
  expect(openingHours(place)).toEqual(lines)
})
