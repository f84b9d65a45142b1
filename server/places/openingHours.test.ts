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
  ['in the format of schema.org', { openingHours: 'Mo-Fr 09:00-17:00' }, ['Mon–Fri 09:00–17:00']],
  [
    'in one text',
    { openingHours: 'Mo,We 9:00-12:00, Su 10:00-12:00' },
    ['Mon 09:00–12:00', 'Wed 09:00–12:00', 'Sun 10:00–12:00'],
  ],
  [
    'over a weekend',
    { openingHours: ['Sa-Mo 10:00-12:00'] },
    ['Mon 10:00–12:00', 'Sat–Sun 10:00–12:00'],
  ],
  [
    'with a break',
    { openingHours: ['Mo 09:00-12:00', 'Mo 13:00-17:00'] },
    ['Mon 09:00–12:00, 13:00–17:00'],
  ],
  ['in words', { openingHours: 'Monday to Friday: 09:00-17:00' }, ['Mon–Fri 09:00–17:00']],
  [
    'for days that the parser doesn’t know',
    { openingHours: ['Weekdays 09:00-17:00', 'Summer, Sa 10:00-12:00'] },
    ['Weekdays 09:00-17:00', 'Summer, Sa 10:00-12:00'],
  ],
  [
    'as a specification, with several days in one text',
    { openingHoursSpecification: days('Mo-Fr', '09:00', '17:00') },
    ['Mon–Fri 09:00–17:00'],
  ],
  ['in other words', { openingHours: ['When the flag is out'] }, ['When the flag is out']],
  [
    'as a specification',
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
  ['that are missing', {}, undefined],
  [
    'that are invalid',
    { openingHours: [7, null], openingHoursSpecification: ['x', { dayOfWeek: 'Someday' }] },
    undefined,
  ],
])('formats opening hours %s', (_how, place, lines) => {
  expect(openingHours(place)).toEqual(lines)
})
