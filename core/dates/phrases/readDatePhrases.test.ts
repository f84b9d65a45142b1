import { expect, test } from 'vitest'
import { dayValueWording } from '../dayWording'
import type { Point } from './phrasePoints'
import { type DatePhrase, readDatePhrases } from './readDatePhrases'
import { readLine } from './readLine'

/** Lines typed in Berlin at a given time, with braces around the words that should be read as a date. */
const TYPED: Record<string, [line: string, when?: string][]> = {
  '2026-06-17T12:20Z': [
    ['{Sat 27 8pm}', 'Sat 27 Jun · 8pm'],
    ['{Mon 22}', 'Mon 22 Jun'],
    ['{a week from friday}', 'Fri 26 Jun'],
    ['{friday in 2 weeks}', 'Fri 3 Jul'],
    ['{monday after next}', 'Mon 29 Jun'],
    ['{first monday of july}', 'Mon 6 Jul'],
    ['1/2 cup sugar'],
    ['24/7 support'],
    ['{today at midnight}', 'Thu 18 Jun · 12am'],
    ['{the 5th at 3pm}', 'Sun 5 Jul · 3pm'],
    ['10 days before christmas'],
    ['{sat 11am}', 'Sat 20 Jun · 11am'],
    ['{fri 26 june}', 'Fri 26 Jun'],
    ['Football camp {4.-8. july}', 'Sat 4 Jul – Wed 8 Jul'],
    ['dentist {monday at 9}', 'Mon 22 Jun · 9am'],
    ['flight {monday 6:30}', 'Mon 22 Jun · 6:30am'],
    ['{3 June 10am to 5 June 4pm}', 'Wed 3 Jun · 10am – Fri 5 Jun · 4pm'],
    ['Call mum {tomorrow}', 'Thu 18 Jun'],
    ['Bins out {tonight}', 'Wed 17 Jun'],
    ['later {today}', 'Wed 17 Jun'],
    ['{the day after tomorrow}', 'Fri 19 Jun'],
    ['{the day before yesterday}', 'Mon 15 Jun'],
    ['{thursday}', 'Thu 18 Jun'],
    ['{Wednesday}', 'Wed 17 Jun'],
    ['{last Monday}', 'Mon 15 Jun'],
    ['this {Friday}', 'Fri 19 Jun'],
    ['{next Friday}', 'Fri 26 Jun'],
    ['{next mon}', 'Mon 22 Jun'],
    ['this {thu}', 'Thu 18 Jun'],
    ['next {Fri 26 June}', 'Fri 26 Jun'],
    ['{next week}', 'Wed 24 Jun'],
    ['{next week Tuesday}', 'Tue 23 Jun'],
    ['{Thursday last week}', 'Thu 11 Jun'],
    ['{end of next week}', 'Fri 26 Jun'],
    ['early next week'],
    ['last week'],
    ['{this weekend}', 'Sat 20 Jun – Sun 21 Jun'],
    ['every {monday}', 'Mon 22 Jun'],
    ['{Wednesdays 6pm}', 'Wed 17 Jun · 6pm'],
    ['{Friday week}', 'Fri 26 Jun'],
    ['{two weeks on Saturday}', 'Sat 4 Jul'],
    ['{2 weeks today}', 'Wed 1 Jul'],
    ['{in 2 weeks on Friday}', 'Fri 3 Jul'],
    ['{in 2 days}', 'Fri 19 Jun'],
    ['{in a couple of days}', 'Fri 19 Jun'],
    ['{within 2 weeks}', 'Wed 1 Jul'],
    ['{2 days from now}', 'Fri 19 Jun'],
    ['{3 weeks ago}', 'Wed 27 May'],
    ['{3 days from Friday}', 'Mon 22 Jun'],
    ['{the day before 5 July}', 'Sat 4 Jul'],
    ['Return it {in 10 days}', 'Sat 27 Jun'],
    ['every 3 days'],
    ['Rest for 2 days'],
    ['{20 June}', 'Sat 20 Jun'],
    ['{June 20}', 'Sat 20 Jun'],
    ['{June 20th, 2026}', 'Sat 20 Jun'],
    ['{Thursday, June 25, 2026}', 'Thu 25 Jun'],
    ['{Sep. 3}', 'Thu 3 Sep'],
    ['Pay rent on {the 1st}', 'Wed 1 Jul'],
    ['meeting on {3rd}', 'Fri 3 Jul'],
    ['{Thurs 18th}', 'Thu 18 Jun'],
    ['{Friday 17}', 'Fri 17 Jul'],
    ['Drinks {Friday} 7', 'Fri 19 Jun'],
    ['{Friday} 12 roses', 'Fri 19 Jun'],
    ['{Saturday} 30 burgers', 'Sat 20 Jun'],
    ['{8 June}', 'Mon 8 Jun'],
    ['Birthday Ana {5 May}', 'Wed 5 May 2027'],
    ['{2 Jan}', 'Sat 2 Jan 2027'],
    ['31 June'],
    ['5 May 1968'],
    ['{third Thu of the month}', 'Thu 18 Jun'],
    ['{15th of the month}', 'Wed 15 Jul'],
    ['{start of July}', 'Wed 1 Jul'],
    ['{twenty-first of July}', 'Tue 21 Jul'],
    ['exam on {the fifteenth of July at nine in the morning}', 'Wed 15 Jul · 9am'],
    ['{end of the month}', 'Tue 30 Jun'],
    ['next year'],
    ['Holiday in June'],
    ['{3-5 July}', 'Fri 3 Jul – Sun 5 Jul'],
    ['{July 3-5}', 'Fri 3 Jul – Sun 5 Jul'],
    ['from {5 to 7 July}', 'Sun 5 Jul – Tue 7 Jul'],
    ['between {5 and 7 July}', 'Sun 5 Jul – Tue 7 Jul'],
    ['between {July 5 and 7}', 'Sun 5 Jul – Tue 7 Jul'],
    ['from {the 5th to the 7th of July}', 'Sun 5 Jul – Tue 7 Jul'],
    ['between {30 June and 2 July}', 'Tue 30 Jun – Thu 2 Jul'],
    ['Gym {5 July} and {7 July}', 'Sun 5 Jul; Tue 7 Jul'],
    ['{30 June - 2 July}', 'Tue 30 Jun – Thu 2 Jul'],
    ['Holiday {24 Dec to 2 Jan}', 'Thu 24 Dec – Sat 2 Jan 2027'],
    ['Holiday {24/12 to 2/1}', 'Thu 24 Dec – Sat 2 Jan 2027'],
    ['Trip {3.7. - 10.7.}', 'Fri 3 Jul – Fri 10 Jul'],
    ['{Mon 22 - Wed 24}', 'Mon 22 Jun – Wed 24 Jun'],
    ['Ski {28/12/2026 - 3/1/2027}', 'Mon 28 Dec – Sun 3 Jan 2027'],
    ['Ski {28/12/2026 6pm - 3/1/2027 9am}', 'Mon 28 Dec · 6pm – Sun 3 Jan 2027 · 9am'],
    ['Ski {28-12-2026 to 3-1-2027}', 'Mon 28 Dec – Sun 3 Jan 2027'],
    ['Ski {28.12.-3.1.2027}', 'Mon 28 Dec – Sun 3 Jan 2027'],
    ['Party on {24.12 at 20h}', 'Thu 24 Dec · 8pm'],
    ['Concert {31.12 20:00}', 'Thu 31 Dec · 8pm'],
    ['Party on {24.12. um 20 Uhr}', 'Thu 24 Dec · 8pm'],
    ['dentist {tomorrow 20h}', 'Thu 18 Jun · 8pm'],
    ['dentist {Friday, 20 h}', 'Fri 19 Jun · 8pm'],
    ['dentist {tomorrow 20h30}', 'Thu 18 Jun · 8:30pm'],
    ['{20h tomorrow} dentist', 'Thu 18 Jun · 8pm'],
    ['dentist {Wed 20 Uhr}', 'Wed 17 Jun · 8pm'],
    ['dentist {tomorrow um 20.30 Uhr}', 'Thu 18 Jun · 8:30pm'],
    ['dentist {Friday um 9 Uhr}', 'Fri 19 Jun · 9am'],
    ['party {Friday 18 bis 20 Uhr}', 'Fri 19 Jun · 6pm – Fri 19 Jun · 8pm'],
    ['party {Friday 20h-2h}', 'Fri 19 Jun · 8pm – Sat 20 Jun · 2am'],
    ['work {Friday 9h to 17h}', 'Fri 19 Jun · 9am – Fri 19 Jun · 5pm'],
    ['concert {friday 19.30}', 'Fri 19 Jun · 7:30pm'],
    ['dentist {tomorrow 14.30}', 'Thu 18 Jun · 2:30pm'],
    ['Pay 19.30 {tomorrow}', 'Thu 18 Jun'],
    ['Gym {tomorrow} 2h', 'Thu 18 Jun'],
    ['Simmer {tomorrow} 2-3h', 'Thu 18 Jun'],
    ['Fast for 16h {tomorrow}', 'Thu 18 Jun'],
    ['{tomorrow} 16h of sleep', 'Thu 18 Jun'],
    ['a 20h flight on {Friday}', 'Fri 19 Jun'],
    ['{Friday} open 24h, a 48h sale', 'Fri 19 Jun'],
    ['Sleep 20h'],
    ['Open until 11.10'],
    ["{New Year's Eve} party {9pm}", 'Thu 31 Dec; Thu 31 Dec · 9pm'],
    ['{10 days before Christmas Eve}', 'Mon 14 Dec'],
    ['New year, new shoes'],
    ['Lisbon {Dec 30-Jan 2}', 'Wed 30 Dec – Sat 2 Jan 2027'],
    ['{fri-mon}', 'Fri 19 Jun – Mon 22 Jun'],
    ['{Fri 3 – Sun 5 July}', 'Fri 3 Jul – Sun 5 Jul'],
    ['{2026-08-03}', 'Mon 3 Aug'],
    ['due {30-Jun-2026}', 'Tue 30 Jun'],
    ['Bill {6/20}', 'Sat 20 Jun'],
    ['Bill {20/6}', 'Sat 20 Jun'],
    ['Bill {04/03/26}', 'Fri 3 Apr'],
    ['Dentist 3/4'],
    ['due {3/4}', 'Thu 4 Mar 2027'],
    ['Fri 4/3'],
    ['Dentist {3.4. at 9}', 'Sat 3 Apr 2027 · 9am'],
    ['Update to 3.4.'],
    ['{01.07.26}', 'Wed 1 Jul'],
    ['{10am}', 'Thu 18 Jun · 10am'],
    ['{5pm}', 'Wed 17 Jun · 5pm'],
    ['{at 9}', 'Wed 17 Jun · 9pm'],
    ['{at 2}', 'Thu 18 Jun · 2pm'],
    ['{tomorrow at nine}', 'Thu 18 Jun · 9am'],
    ['Call Ana {3 p.m. tomorrow}', 'Thu 18 Jun · 3pm'],
    ['{noon}', 'Thu 18 Jun · 12pm'],
    ['{midnight tonight}', 'Thu 18 Jun · 12am'],
    ['{Friday midnight}', 'Sat 20 Jun · 12am'],
    ['{12am Saturday}', 'Sat 20 Jun · 12am'],
    ['{half past 7}', 'Wed 17 Jun · 7:30pm'],
    ['{at half 7}', 'Wed 17 Jun · 7:30pm'],
    ['{tomorrow at half past seven}', 'Thu 18 Jun · 7:30pm'],
    ['{quarter to 8 tomorrow}', 'Thu 18 Jun · 7:45pm'],
    ["{7 o'clock}", 'Wed 17 Jun · 7pm'],
    ['{eod}', 'Wed 17 Jun · 5pm'],
    ['{in 20 min}', 'Wed 17 Jun · 2:40pm'],
    ['call Ana {in an hour}', 'Wed 17 Jun · 3:20pm'],
    ['{an hour and a half ago}', 'Wed 17 Jun · 12:50pm'],
    ['Call back {in 1h 30m}', 'Wed 17 Jun · 3:50pm'],
    ['{in 2h15}', 'Wed 17 Jun · 4:35pm'],
    ['{in an hour and 20 min}', 'Wed 17 Jun · 3:40pm'],
    ['{in 2 hours} 3 friends come', 'Wed 17 Jun · 4:20pm'],
    ['{in 1 week and 2 days}', 'Fri 26 Jun'],
    ['{in 2 days and 3 hours}', 'Fri 19 Jun · 5:20pm'],
    ['{in 1 year and 3 months}', 'Fri 17 Sep 2027'],
    ['{Wednesday 10am}', 'Wed 24 Jun · 10am'],
    ['{Wednesday 6pm}', 'Wed 17 Jun · 6pm'],
    ['{tomorrow 13:00}', 'Thu 18 Jun · 1pm'],
    ['{09:00 tomorrow}', 'Thu 18 Jun · 9am'],
    ['{tomorrow @7pm}', 'Thu 18 Jun · 7pm'],
    ['{Friday by 5pm}', 'Fri 19 Jun · 5pm'],
    ['by {5pm Friday}', 'Fri 19 Jun · 5pm'],
    ['{Wed 17 June · 3pm}', 'Wed 17 Jun · 3pm'],
    ['dinner {at 8}', 'Wed 17 Jun · 8pm'],
    ['breakfast {at 8}', 'Thu 18 Jun · 8am'],
    ['Dinner with Ana {Friday at 7:30}', 'Fri 19 Jun · 7:30pm'],
    ['lunch {tomorrow 12:30}', 'Thu 18 Jun · 12:30pm'],
    ['Wake up {at 5:30}', 'Thu 18 Jun · 5:30am'],
    ['{Friday night} drinks {at 10}', 'Fri 19 Jun; Fri 19 Jun · 10pm'],
    ['{tonight at 12}', 'Thu 18 Jun · 12am'],
    ['{tomorrow evening at 7}', 'Thu 18 Jun · 7pm'],
    ['{Friday} dinner with Ana {at 8}', 'Fri 19 Jun; Fri 19 Jun · 8pm'],
    ['{at 8} with Ana on {Friday}', 'Fri 19 Jun · 8am; Fri 19 Jun'],
    ['Saw Dr Chen {at 4}, back {in 6 weeks}', 'Wed 17 Jun · 4pm; Wed 29 Jul'],
    ['{tomorrow at 3} for two hours', 'Thu 18 Jun · 3pm'],
    ['party {Sat 4 July 3-6pm}', 'Sat 4 Jul · 3pm – Sat 4 Jul · 6pm'],
    ['{Friday 10 to noon}', 'Fri 19 Jun · 10am – Fri 19 Jun · 12pm'],
    ['{between 2 and 4 on Friday}', 'Fri 19 Jun · 2pm – Fri 19 Jun · 4pm'],
    ['{Monday to Friday 9am to 5pm}', 'Mon 22 Jun · 9am – Fri 26 Jun · 5pm'],
    ['{Mon 8am - Wed 6pm}', 'Mon 22 Jun · 8am – Wed 24 Jun · 6pm'],
    ['{tonight 8pm-midnight}', 'Wed 17 Jun · 8pm – Thu 18 Jun · 12am'],
    ['{10:00 GMT Thursday}', 'Thu 18 Jun · 12pm'],
    ['{3pm} CT scan', 'Wed 17 Jun · 3pm'],
    ['Buy milk, eggs and 2 kg flour'],
    ['Call 0171 555 1234 or +49 30 1234 5678'],
    ['call 555-0199 {tomorrow}', 'Thu 18 Jun'],
    ['Jacket $3.40 {Friday}', 'Fri 19 Jun'],
    ['2 for 1, £3.50 each'],
    ['Bake 10-12 min at 180°C'],
    ['Simmer for 2-3 hours'],
    ['Add 1/2 tsp salt and 3/4 cup water'],
    ['serves 4-6 people'],
    ['Arsenal won {Saturday} 2-1', 'Sat 20 Jun'],
    ['6-4 6-3, then 21:15'],
    ['Ran 10k in 45:30'],
    ['Node 20.10, v2.1.17 and iOS 10/11'],
    ['look at 5 houses'],
    ['Party at 10 Downing Street'],
    ["meet at 7 Ana's place"],
    ['Work 9 to 5'],
    ['Standup 9:30'],
    ['Page 3/10, room 12'],
    ['Step 9/12'],
    ['Ratio 16/9'],
    ['Room 5/12 at the end'],
    ['Photos uploaded (9/12)'],
    ['Dentist ({20/6})', 'Sat 20 Jun'],
    ['Gym {Mon}/{Wed}/{Fri}', 'Mon 22 Jun; Wed 17 Jun; Fri 19 Jun'],
    ['Notes/Friday/plan.md'],
    ['Room 5 on {5/12}', 'Wed 12 May 2027'],
    ['Dentist {9/12}', 'Sat 12 Sep'],
    ['Sick since Monday'],
    ['No heating since 5 June, call {tomorrow}', 'Thu 18 Jun'],
    ['Up since 5am'],
    ['Met Ana on Monday'],
    ['Ran 5k in 25 min'],
    ['We had lunch on Friday. Call her on {Monday}', 'Mon 22 Jun'],
    ['Dentist moved from Monday to {Thursday}', 'Thu 18 Jun'],
    ['the 5th element'],
    ['the end of the day'],
    ['at one of the shops'],
    ['ask May'],
    ['2 may be enough'],
    ['They wed in June'],
    ['we sat outside'],
    ['sat nav and sun cream'],
    ['Sun cream'],
    ['Sun-dried tomatoes'],
    ['Black Friday deals'],
    ['Chapter 5 May be hard'],
    ['monday.com login'],
    ['#monday'],
    ['friday_sale'],
    ['now, right now'],
    ['see you later'],
    ['IP 10.0.0.1'],
  ],
  '2026-10-20T08:00Z': [['Call on {29 October at 9am}', 'Thu 29 Oct · 9am']],
  '2027-03-10T09:00Z': [
    ['{Friday 3pm} vet', 'Fri 12 Mar · 3pm'],
    ['{tomorrow 1pm} eat with Ana', 'Thu 11 Mar · 1pm'],
    ['{Friday 2pm} cat food', 'Fri 12 Mar · 2pm'],
    ['Call New York {Friday 3pm EST}', 'Fri 12 Mar · 9pm'],
    ['Party {5 May} 20 people', 'Wed 5 May'],
    ['Pay rent {1 April}\n12 eggs', 'Thu 1 Apr'],
    ['{5 May} 1200 euro', 'Wed 5 May'],
    ['{Monday to Friday}', 'Mon 15 Mar – Fri 19 Mar'],
    ['Dentist {Tue 9th at 3pm}', 'Tue 9 Mar · 3pm'],
    ['Dentist {Tue 9 March}', 'Tue 9 Mar'],
    ['- {Friday}\n- {Saturday}', 'Fri 12 Mar; Sat 13 Mar'],
    ['this month'],
    ['{last Friday of the month}', 'Fri 26 Mar'],
    ['{first Monday in April}', 'Mon 5 Apr'],
    ['{12th of next month}', 'Mon 12 Apr'],
    ['{5.4.2027}', 'Mon 5 Apr'],
    ['{15.4.2027}', 'Thu 15 Apr'],
    ['Sunday lunch with Wes {21 March}', 'Sun 21 Mar'],
    ['Monday club on {Thursday at 7pm}', 'Thu 11 Mar · 7pm'],
    ['Meeting {Friday 10:00}', 'Fri 12 Mar · 10am'],
    ['Meeting {10:00-11:00 tomorrow}', 'Thu 11 Mar · 10am – Thu 11 Mar · 11am'],
  ],
  '2027-01-31T09:00Z': [['{next month}', 'Sun 28 Feb']],
  '2027-08-31T09:00Z': [['{in 1 month}', 'Thu 30 Sep']],
  '2028-05-10T09:00Z': [['{29 Feb}', 'Sun 29 Feb 2032']],
  '2026-06-21T09:00Z': [
    ['{this weekend}', 'Sun 21 Jun'],
    ['{next weekend}', 'Sat 27 Jun – Sun 28 Jun'],
  ],
}

const lines = Object.entries(TYPED).flatMap(([now, lines]) =>
  lines.map(([line, when = '']) => ({ now, line, when })),
)

test.each(lines)('reads the dates in "$line", typed at $now', ({ now, line, when }) => {
  expect(read(line.replace(/[{}]/g, ''), now)).toEqual([line, when])
})

test.each([
  ['a note', 'Dentist 5/1', {}, '2027-05-01'],
  ['a note by somebody who writes the day first', 'Dentist 5/1', { dayFirst: true }, '2027-01-05'],
  ['a note', 'Dentist 13/1', {}, '2027-01-13'],
  ['a note', 'Birthday 12 December', {}, '2026-12-12'],
  ['a plan', 'Birthday 12 December', { isPlan: true }, '2027-12-12'],
  ['a plan', 'Holiday 24 Dec to 2 Jan', { isPlan: true }, '2026-12-24'],
  ['a plan', 'Holiday 24-31 Dec', { isPlan: true }, '2026-12-24'],
])('written on 28 December in %s, "%s" begins on $3', (_text, line, habits, day) => {
  const context = { now: new Date('2026-12-28T10:00Z'), zone: 'Europe/Berlin', ...habits }
  expect(readDatePhrases(line, context)[0]?.from.day).toBe(day)
})

test('finds the same date regardless of the text around it', () => {
  const days = [
    ['Friday', 'Fri 19 Jun'],
    ['tomorrow', 'Thu 18 Jun'],
    ['Mon 22', 'Mon 22 Jun'],
    ['5 July', 'Sun 5 Jul'],
    ['July 5th', 'Sun 5 Jul'],
    ['in 2 weeks', 'Wed 1 Jul'],
    ['next Tuesday', 'Tue 23 Jun'],
  ] as const
  const times = [
    ['', ''],
    [' 3pm', ' · 3pm'],
    [' at 3', ' · 3pm'],
    [', 9:30am', ' · 9:30am'],
    [' 16:45', ' · 4:45pm'],
    [' from 2 to 4pm', ' · 2pm – {day} · 4pm'],
  ] as const
  const before = [
    '',
    'Call Ana ',
    'Pay 20 euro ',
    '2 kg flour, ',
    '- [ ] ',
    '**',
    'Room 12: ',
    'by ',
    'Eat 5 apples ',
    '会議 ',
  ]
  const after = [
    '',
    '.',
    ' with 5 people',
    ' vet',
    ' cat food',
    ' EAT',
    '**',
    ' for 2 hours',
    '\n12 eggs',
    ', 1/2 cup sugar',
    '!?',
  ]
  const lines = days.flatMap(([day, dayWords]) =>
    times.flatMap(([time, timeWords]) =>
      before.flatMap((before) =>
        after.map((after) => [
          `${before}{${day}${time}}${after}`,
          dayWords + timeWords.replace('{day}', dayWords),
        ]),
      ),
    ),
  )
  const found = lines.map(([line = '']) => read(line.replace(/[{}]/g, ''), '2026-06-17T12:20Z'))
  expect(found.filter((reading, n) => String(reading) !== String(lines[n]))).toEqual([])
})

test.each([
  '[',
  '1 ',
  '1/',
  'at 5 ',
  'Friday - ',
  'in a ',
  '[x](y) 5pm ',
  '>5pm<',
  '*',
  ' ',
  'first monday of ',
  'a day before ',
])('reads a long note of nothing but %j quickly', (words) => {
  const text = `${words.repeat(200_000 / words.length)}\ntomorrow`
  const phrases = readDatePhrases(text, {
    now: new Date('2026-06-17T12:20Z'),
    zone: 'Europe/Berlin',
  })
  expect(phrases.at(-1)).toMatchObject({ start: text.length - 8, end: text.length })
})

test('reads only the changed lines of a long note again', () => {
  const note = Array.from({ length: 5000 }, (_, n) => `At one of the places in the ${n} lines`)
  const readingsOf = (lines: string[]) =>
    lines.map((line) => readLine(line, { today: '2026-06-17', saysWhen: false }))
  const before = new Set(readingsOf(note))
  const after = readingsOf(note.with(2000, 'See you on Friday'))
  expect(after.filter((reading) => !before.has(reading))).toHaveLength(1)
})

function read(text: string, now: string): [line: string, when: string] {
  const phrases = readDatePhrases(text, { now: new Date(now), zone: 'Europe/Berlin' })
  const when = phrases.map(({ from, to }) =>
    [from, to]
      .filter((point) => point !== null)
      .map((point) => pointWords(point, now))
      .join(' – '),
  )
  return [withBraces(text, phrases), when.join('; ')]
}

function withBraces(text: string, phrases: DatePhrase[]): string {
  let cursor = 0
  const parts = phrases.map(({ start, end }) => {
    const part = `${text.slice(cursor, start)}{${text.slice(start, end)}}`
    cursor = end
    return part
  })
  return parts.join('') + text.slice(cursor)
}

function pointWords({ day, minute }: Point, now: string): string {
  const time = minute === null ? null : new Date(minute * 60_000).toISOString().slice(11, 16)
  return dayValueWording({ key: day, time }, now.slice(0, 10))
}
