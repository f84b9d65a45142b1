import { expect, test } from 'vitest'
import { parseRepeat, REPEAT_TEXT_MAX_LENGTH } from './parseRepeat'
import { repeatText } from './repeatText'

test.each([
  ['', ''],
  [' \n ', ''],
  ['FREQ=WEEKLY;BYDAY=WE,MO;INTERVAL=1', 'RRULE:FREQ=WEEKLY;BYDAY=MO,WE'],
  ['rrule:freq=monthly;byday=+2mo,-1fr;wkst=su', 'RRULE:FREQ=MONTHLY;BYDAY=2MO,-1FR;WKST=SU'],
  [
    'RRULE:FREQ=YEARLY;BYSETPOS=-1;BYMONTH=+3,1;\r\n BYMONTHDAY=-1;UNTIL=20280229t100000z',
    'RRULE:FREQ=YEARLY;UNTIL=20280229T100000Z;BYMONTH=1,3;BYMONTHDAY=-1;BYSETPOS=-1',
  ],
  ['EXDATE;TZID="Europe/Berlin":20270301T100000', 'EXDATE:20270301T090000Z'],
  [
    'EXDATE:20270302T100000,20270301T100000Z,20270301\nRDATE;VALUE=DATE:20270401\nFREQ=DAILY',
    'RRULE:FREQ=DAILY\nEXDATE;VALUE=DATE:20270301\nEXDATE:20270302T100000\nEXDATE:20270301T100000Z\nRDATE;VALUE=DATE:20270401',
  ],
])('the canonical text of %j is %j', (text, canonical) => {
  const reading = parseRepeat(text)
  expect(repeatText(reading)).toBe(canonical)
  expect(parseRepeat(repeatText(reading))).toEqual(reading)
})

const long = 'X'.repeat(70)

test.each([
  ['DTSTART:20270301', 'The line "DTSTART:20270301" is not an RRULE, EXDATE or RDATE line.'],
  ['weekly', 'The line "weekly" is not a repeat line.'],
  ['BYDAY=MO;FREQ=WEEKLY', 'The line "BYDAY=MO;FREQ=WEEKLY" is not a repeat line.'],
  [`${long}:1`, `The line "${long.slice(0, 57)}..." is not an RRULE, EXDATE or RDATE line.`],
  ['RRULE;X=1:FREQ=DAILY', 'RRULE has a parameter this engine does not read.'],
  ['FREQ=DAILY;COUNT', 'The rule part "COUNT" has no value.'],
  ['FREQ=DAILY;COUNT= ', 'The rule part COUNT has no value.'],
  ['FREQ=DAILY;count=1;COUNT=2', 'The rule part COUNT is given twice.'],
  ['FREQ=HOURLYISH', 'The frequency HOURLYISH is not known.'],
  ['FREQ=DAILY;INTERVAL=0', 'INTERVAL must be a whole number of at least 1.'],
  ['FREQ=DAILY;UNTIL=20270229', 'UNTIL "20270229" is not a date or a date and time.'],
  ['FREQ=MONTHLY;BYMONTHDAY=1, 2', 'BYMONTHDAY has a number out of its range.'],
  ['FREQ=DAILY;BYHOUR=-1', 'BYHOUR has a number out of its range.'],
  ['FREQ=MONTHLY;BYDAY=0MO', 'BYDAY is not a list of weekdays.'],
  ['FREQ=WEEKLY;WKST=XX', 'WKST is not a weekday.'],
  ['FREQ=DAILY;BYEASTER=1', 'The rule part BYEASTER is not read by this engine.'],
  ['RRULE:INTERVAL=2', 'The rule has no FREQ.'],
  ['FREQ=DAILY;COUNT=1;UNTIL=20270301', 'A rule may not have both COUNT and UNTIL.'],
  ['FREQ=WEEKLY;BYDAY=1MO', 'A numbered weekday needs a monthly or yearly rule.'],
  ['FREQ=YEARLY;BYWEEKNO=2;BYDAY=1MO', 'A numbered weekday cannot be used with BYWEEKNO.'],
  ['FREQ=MONTHLY;BYWEEKNO=2', 'BYWEEKNO needs a yearly rule.'],
  ['FREQ=DAILY;BYYEARDAY=2', 'BYYEARDAY cannot be used with a daily, weekly or monthly rule.'],
  ['FREQ=WEEKLY;BYMONTHDAY=2', 'BYMONTHDAY cannot be used with a weekly rule.'],
  ['FREQ=MONTHLY;BYSETPOS=1', 'BYSETPOS needs another BY part.'],
  ['FREQ=HOURLY;INTERVAL=1000001', 'INTERVAL is too large.'],
  ['EXDATE;X:20270301', 'EXDATE has a parameter that is not read.'],
  ['EXDATE;x=1:20270301', 'EXDATE has the parameter X, which is not read.'],
  ['EXDATE;VALUE=PERIOD:20270301', 'RDATE as a period is not read.'],
  ['RDATE;VALUE=TEXT:20270301', 'RDATE has a value type that is not read.'],
  ['RDATE;TZID=Mars/Olympus:20270301', 'RDATE names a time zone that is not known.'],
  ['EXDATE:20270230', 'EXDATE has a date "20270230" that is not read.'],
  ['EXDATE;VALUE=DATE:20270301T100000', 'EXDATE says DATE but has a time.'],
  ['EXDATE;VALUE=DATE-TIME:20270301', 'EXDATE says DATE-TIME but has only a day.'],
  [' '.repeat(REPEAT_TEXT_MAX_LENGTH) + 1, 'The repeat text is too long.'],
  ['FREQ=DAILY\n'.repeat(3), 'The repeat has too many rules.'],
])('“$0” is unreadable and stays as it is', (text, reason) => {
  const reading = parseRepeat(text)
  expect(reading).toEqual({ kind: 'unreadable', text, reason })
  expect(repeatText(reading)).toBe(text)
})
