import { expect, test } from 'vitest'
import { readEventLine } from './readEventLine'
import { timedSpan, type WhenSpan, wholeDaySpan } from './whenSpan'
import { chipWording } from './whenWording'

/** The result for a line typed on Wednesday 1 May 2024 at ten in Berlin: the label of the chip and the highlighted words. */
function read(line: string, startingSpan: WhenSpan | null = null): [string, string] | null {
  const now = new Date('2024-05-01T08:00:00Z')
  const reading = readEventLine(line, { now, zone: 'Europe/Berlin', startingSpan })
  return reading && [chipWording(reading.span, '2024-05-01'), reading.phrase]
}

test.each<[string, string, string]>([
  ['Dinner tomorrow at 7 for 2 hours', 'Thu 2, 7–9pm', 'tomorrow at 7 for 2 hours'],
  ['Holiday for a week from 6 May', 'Mon 6 – Sun 12', 'for a week … 6 May'],
  ['Camping Sat and Sun', 'Sat 4 – Sun 5', 'Sat and Sun'],
  ['45 mins yoga tomorrow at 6', 'Thu 2, 6–6:45pm', '45 mins … tomorrow at 6'],
  ['yoga tomorrow at 7', 'Thu 2', 'tomorrow'],
  ['offsite Thurs-Fri next week', 'Thu 9 – Fri 10', 'Thurs-Fri next week'],
  ['fair 14, 15 and 16 May', 'Tue 14 – Thu 16', '14, 15 and 16 May'],
  ['movie night Friday', 'Fri 3, 8–9pm', 'night Friday'],
  ['run tomorrow morning at 6', 'Thu 2, 6–7am', 'tomorrow morning at 6'],
  ['Friday, from 9 to 5', 'Fri 3, 9am–5pm', 'Friday, from 9 to 5'],
  ['Party Friday 10-2', 'Fri 3, 10pm – Sat 4, 2am', 'Friday 10-2'],
  ['Party Friday 9pm-12', 'Fri 3, 9pm–12am', 'Friday 9pm-12'],
  ['Party Friday 9pm to midnight', 'Fri 3, 9pm–12am', 'Friday 9pm to midnight'],
  ['Party tonight 9 till midnight', 'Today, 9pm–12am', 'tonight 9 till midnight'],
  ['Party Friday until midnight', 'Fri 3', 'Friday'],
  ['Lunch Friday noon-2pm', 'Fri 3, 12–2pm', 'Friday noon-2pm'],
  ['Shift tonight 11 to 7', 'Today, 11pm – Thu 2, 7am', 'tonight 11 to 7'],
  ['Tea tomorrow at 4.30', 'Thu 2, 4:30–5:30pm', 'tomorrow at 4.30'],
  ['Film tomorrow 8.15-9.45', 'Thu 2, 8:15–9:45pm', 'tomorrow 8.15-9.45'],
  ['Trip Fri 6pm to Sun 2pm', 'Fri 3, 6pm – Sun 5, 2pm', 'Fri 6pm to Sun 2pm'],
  ['Friday 10pm - Saturday 2am', 'Fri 3, 10pm – Sat 4, 2am', 'Friday 10pm - Saturday 2am'],
  ['Lunch Friday 11-1pm', 'Fri 3, 11am–1pm', 'Friday 11-1pm'],
  ['Swim every Tuesday from 7 May to 4 June, 4-5pm', 'Tue 7, 4–5pm', '7 May to 4 June, 4-5pm'],
  ['Trip from 5 to 7 May', 'Sun 5 – Tue 7', '5 to 7 May'],
  ['Camping 3-5 May at 9', 'Fri 3, 9am – Sun 5, 10am', '3-5 May at 9'],
  ['Camping 3 May to 5 May at 9', 'Fri 3, 9am – Sun 5, 10am', '3 May to 5 May at 9'],
  ['Mon-Fri summer camp 9-4', 'Mon 6, 9am – Fri 10, 4pm', 'Mon-Fri … 9-4'],
  ['Friday to Sunday trip at 6', 'Fri 3, 6pm – Sun 5, 7pm', 'Friday to Sunday … at 6'],
  ['5.7.24 dentist at 3', 'Fri 5 Jul, 3–4pm', '5.7.24 … at 3'],
  ['Dinner with 5-6 people Friday', 'Fri 3', 'Friday'],
  ['Wed 8 May Thu 9 May | 3.30-6pm | Parents', 'Thu 9, 3:30–6pm', 'Thu 9 May … 3.30-6pm'],
  ['Call Ana in 2 hours for 10 min', 'Today, 12–12:15pm', 'in 2 hours for 10 min'],
  ["Film 7 o'clock", 'Today, 7–8pm', "7 o'clock"],
  ['Concert Tue 8.30pm', 'Tue 7, 8:30–9:30pm', 'Tue 8.30pm'],
  ['Drinks tonight at 12', 'Thu 2, 12–1am', 'tonight at 12'],
  ['Meeting Friday 10:00', 'Fri 3, 10–11am', 'Friday 10:00'],
  ['Parents evening Monday 19.30', 'Mon 6, 7:30–8:30pm', 'Monday 19.30'],
  ['Meeting 10:00-11:00 tomorrow', 'Thu 2, 10–11am', '10:00-11:00 tomorrow'],
  ['tomorrow evening choir 19.30', 'Thu 2, 7:30–8:30pm', 'tomorrow evening … 19.30'],
  ['monday parents evening 7.30', 'Mon 6, 7:30–8:30pm', 'monday … 7.30'],
  ['parents evening 19.30 monday', 'Mon 6, 7:30–8:30pm', '19.30 monday'],
  ['tomorrow morning dentist 9.30', 'Thu 2, 9:30–10:30am', 'tomorrow morning … 9.30'],
  ['Film night Friday, popcorn 3.50, drinks 5.00', 'Fri 3, 8–9pm', 'night Friday'],
  ['Pizza Friday 12.50 each', 'Fri 3', 'Friday'],
  ['Birthday Leo 13.06.', 'Thu 13 Jun', '13.06.'],
  ['Lesson 3.6. tomorrow 10:00', 'Thu 2, 10–11am', 'tomorrow 10:00'],
  ['Dinner with Ana fri at 8', 'Fri 3, 8–9pm', 'fri at 8'],
  ['Party sat from 9', 'Sat 4, 9–10pm', 'sat from 9'],
  ['Party from 9pm', 'Today, 9–10pm', '9pm'],
  ['Dinner fri 8', 'Fri 3, 8–9pm', 'fri 8'],
  ['Doors 7pm, show 8pm, Sat 11 May', 'Sat 11, 7–8pm', '7pm … 8pm, Sat 11 May'],
  ['Dentist at 9 on Monday', 'Mon 6, 9–10am', 'at 9 on Monday'],
  ['Sunday lunch with Wes at 12:30', 'Sun 5, 12:30–1:30pm', 'Sunday … at 12:30'],
  ['Fair 3 May 10am to 5 May 4pm', 'Fri 3, 10am – Sun 5, 4pm', '3 May 10am to 5 May 4pm'],
  ['Standup 9:30', 'Thu 2, 9:30–10:30am', '9:30'],
  ['Call at 3', 'Today, 3–4pm', 'at 3'],
  ['Dinner around 8', 'Today, 8–9pm', 'around 8'],
  ['Walk around 5 lakes on Friday', 'Fri 3', 'Friday'],
  ['Hike Friday at 9 for 1,5 hours', 'Fri 3, 9–10:30am', 'Friday at 9 for 1,5 hours'],
  ['Dinner tonight 7', 'Today, 7–8pm', 'tonight 7'],
  ['Dinner tonight 7.30', 'Today, 7:30–8:30pm', 'tonight 7.30'],
  ['Dinner tonight 7 friends', 'Today, 8–9pm', 'tonight'],
  ['Lunch tomorrow afternoon 1', 'Thu 2, 1–2pm', 'tomorrow afternoon 1'],
  ['Coffee tomorrow morning 10', 'Thu 2, 10–11am', 'tomorrow morning 10'],
  ['Yoga every Monday 6pm', 'Mon 6, 6–7pm', '6pm'],
  ['Yoga every Wednesday 9am', 'Wed 8, 9–10am', '9am'],
  ['Choir every Tue and Fri 19.30', 'Fri 3, 7:30–8:30pm', '19.30'],
  ['Yoga every second Friday of the month', 'Fri 10', ''],
  ['Yoga last Friday of every month', 'Fri 31', ''],
  ['Yoga Wednesday morning', 'Wed 8, 9–10am', 'Wednesday morning'],
  ['Holiday until 6 May', 'Today – Mon 6', 'until 6 May'],
  ['Birthday 12 April', 'Sat 12 Apr 2025', '12 April'],
  ['Workshop May 9 10:00 to May 9 17:30', 'Thu 9, 10am–5:30pm', 'May 9 10:00 to May 9 17:30'],
  [
    'Flight 9 May 13:30 EST to 16:45 PST',
    'Thu 9, 7:30pm – Fri 10, 1:45am',
    '9 May 13:30 EST to 16:45 PST',
  ],
  // It lands at an earlier local time than it left.
  [
    'Flight 9 May 10:50 JST – 9 May 09:30 EST',
    'Thu 9, 3:50am–3:30pm',
    '9 May 10:50 JST – 9 May 09:30 EST',
  ],
  ['Flight 9 May 23:05 -> 11:40', 'Thu 9, 11:05pm – Fri 10, 11:40am', '9 May 23:05 -> 11:40'],
  ['Concert 9 May 19:30-10:15', 'Thu 9, 7:30–10:15pm', '9 May 19:30-10:15'],
  ['Flight 9 May 13:30-16:45 (+1)', 'Thu 9, 1:30pm – Fri 10, 4:45pm', '9 May 13:30-16:45 (+1)'],
  ['Party 9 May 7-11 +1', 'Thu 9, 7–11pm', '9 May 7-11'],
  ['Flight 9 May 1pm to 4pm next day', 'Thu 9, 1pm – Fri 10, 4pm', '9 May 1pm to 4pm next day'],
  ['Trek 9 May 18:30 NPT', 'Thu 9, 2:45–3:45pm', '9 May 18:30 NPT'],
  ['Night bus 9 May 1:15', 'Thu 9, 1:15–2:15am', '9 May 1:15'],
  ['Midnight mass 9 May 11pm', 'Thu 9, 11pm–12am', '9 May 11pm'],
  ['9 May midnight party 10:30 pm', 'Thu 9, 10:30–11:30pm', '9 May … 10:30 pm'],
  ['Shop open until midnight Friday', 'Fri 3', 'midnight Friday'],
  ['Conference all day Friday', 'Fri 3', 'all day Friday'],
  ['Choir every Saturday from October', 'Sat 5 Oct', ''],
  ['Film this weekend at 8pm', 'Sat 4, 8–9pm', 'this weekend at 8pm'],
  [
    'Party this weekend with Ana 8pm to 1am',
    'Sat 4, 8pm – Sun 5, 1am',
    'this weekend … 8pm to 1am',
  ],
  ['Piano every Tuesday starting 14 May 4 to 5:30', 'Tue 14, 4–5:30pm', '14 May 4 to 5:30'],
  ['Train Friday dep 17:42 arr 19:58', 'Fri 3, 5:42–7:58pm', 'Friday … 17:42'],
  ['Bus Friday 22:10, arrives 06:05', 'Fri 3, 10:10pm – Sat 4, 6:05am', 'Friday 22:10'],
  ['Night shift Fri 10pm to Sat 6am', 'Fri 3, 10pm – Sat 4, 6am', 'Fri 10pm to Sat 6am'],
  ['Night bus Friday 22:10, arrives Sat 6:05', 'Fri 3, 10:10pm – Sat 4, 6:05am', 'Friday 22:10'],
  ['Hotel Fri 3pm, check out Mon 11am', 'Fri 3, 3pm – Mon 6, 11am', 'Fri 3pm'],
  ['Ferry Friday 10:15, arrive 30 min early', 'Fri 3, 10:15–11:15am', 'Friday 10:15'],
  ['3 night stay Friday', 'Fri 3', 'Friday'],
  ["Call Ana in 10 days' time", 'Sat 11', "in 10 days' time"],
])('reads when "%s" happens', (line, chip, lit) => {
  expect(read(line)).toEqual([chip, lit])
})

test.each([
  'Movie night',
  'Lunch for an hour',
  '2 hours ago',
  'Talk on 5 May 1968',
  'Ask May',
  'Update to 3.4.',
])('finds no time in %s', (line) => {
  expect(read(line)).toBeNull()
})

const afternoon = timedSpan('2024-05-08', 840, 120)
const wholeDay = wholeDaySpan('2024-05-08')

test.each<[string, WhenSpan, string | undefined]>([
  ['at 7', afternoon, 'Wed 8, 7–9pm'],
  ['Friday', afternoon, 'Fri 3, 2–4pm'],
  ['for 3 hours', afternoon, 'Wed 8, 2–5pm'],
  // "Morning" sets a time only if the event has none yet.
  ['morning run', afternoon, undefined],
  ['morning run', wholeDay, 'Wed 8, 9–10am'],
  ['Friday', wholeDay, 'Fri 3'],
  ['until 11pm', afternoon, 'Wed 8, 2–11pm'],
  ['until Friday', wholeDay, 'Wed 8 – Fri 10'],
])('changes only the part of the event’s time that "%s" specifies', (line, startingSpan, chip) => {
  expect(read(line, startingSpan)?.[0]).toBe(chip)
})
