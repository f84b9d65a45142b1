import { expect, test } from 'vitest'
import { repeatWording } from './repeatWording'

test.each([
  ['FREQ=YEARLY', 'every year'],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO;FROM=20261214', 'every 2 weeks on Mon'],
  ['RRULE:FREQ=YEARLY;INTERVAL=2;BYMONTH=5;BYMONTHDAY=1;WKST=MO', 'every 2 years'],
  ['RRULE:FREQ=WEEKLY;BYDAY=TU;UNTIL=20300501T220000Z', 'every Tuesday until 2030-05-01'],
  ['RRULE:FREQ=DAILY;COUNT=10', 'every day, 10 times'],
  ['RRULE:FREQ=WEEKLY;BYDAY=MO;COUNT=1', 'every Monday, 1 time'],
  ['RRULE:FREQ=MONTHLY;BYDAY=1FR', 'monthly on the 1st Friday'],
  ['RRULE:FREQ=MONTHLY;INTERVAL=3;BYDAY=-1MO', 'every 3 months on the last Monday'],
  [
    'RRULE:FREQ=WEEKLY\nEXDATE;VALUE=DATE:20260309,20260316',
    'every week, except on 2026-03-09, 2026-03-16',
  ],
])('describes %s as "%s"', (repeat, wording) => {
  expect(repeatWording(repeat)).toBe(wording)
})

test.each([
  'RRULE:FREQ=YEARLY;BYMONTH=6,7',
  'RRULE:FREQ=MONTHLY;BYDAY=FR;BYMONTHDAY=13',
  'RRULE:FREQ=MONTHLY;BYDAY=TU,WE,TH;BYSETPOS=3',
  'FREQ=OFTEN',
])('doesn’t describe %s, which is too complex or invalid', (repeat) => {
  expect(repeatWording(repeat)).toBeNull()
})
