import { timedSpan } from '@fendles/app/base/dates/whenSpan'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { withText } from '../withText'
import {
  EMPTY_EVENT,
  type EventContext,
  type EventDraft,
  readEventDraft,
  withoutWhen,
  withSpan,
} from './eventDraft'

// A Wednesday at 10am in Berlin.
beforeAll(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-05-01T08:00:00Z') }))
afterAll(() => vi.useRealTimers())

const wednesday: EventContext = {
  today: '2024-05-01',
  zone: 'Europe/Berlin',
  start: { day: null, minute: null },
}
const onThe8th = { ...wednesday, start: { day: '2024-05-08', minute: null } }
const at2pm = { ...wednesday, start: { day: '2024-05-08', minute: 840 } }

const typed = (text: string) => withText(EMPTY_EVENT, text)

function read(draft: EventDraft, context = wednesday) {
  const { name, when } = readEventDraft(draft, context)
  return [name, when]
}

test.each<[string, EventContext, string, string]>([
  ['Dinner Friday at 8', wednesday, 'Dinner', 'Fri 3, 8–9pm'],
  ['Sunday lunch with Wes at 12:30', wednesday, 'Lunch with Wes', 'Sun 5, 12:30–1:30pm'],
  ['Trip from 5 to 7 May', wednesday, 'Trip', 'Sun 5 – Tue 7'],
  ['Trip between 5 and 7 May', wednesday, 'Trip', 'Sun 5 – Tue 7'],
  ['movie night Friday', wednesday, 'Movie night', 'Fri 3, 8–9pm'],
  ['Friday at 9', wednesday, 'Friday at 9', 'Fri 3, 9–10am'],
  [
    'RSVP by Friday for party 11 May at 2pm',
    wednesday,
    'RSVP by Friday for party',
    'Sat 11, 2–3pm',
  ],
  ['Choir', wednesday, 'Choir', 'Today'],
  ['Choir', onThe8th, 'Choir', 'Wed 8'],
  ['Choir at 7pm', onThe8th, 'Choir', 'Wed 8, 7–8pm'],
  ['Choir', at2pm, 'Choir', 'Wed 8, 2–3pm'],
  ['Choir tomorrow', at2pm, 'Choir', 'Thu 2, 2–3pm'],
  ['Lunch 12-1 tomorrow with Ana', wednesday, 'Lunch with Ana', 'Thu 2, 12–1pm'],
  ['Call on this Friday', wednesday, 'Call', 'Fri 3'],
  ['Tomorrow’s call (at 5pm)', wednesday, 'Call', 'Thu 2, 5–6pm'],
  ['Drinks in the evening on Friday', wednesday, 'Drinks', 'Fri 3, 6–7pm'],
  ['Gym Mon/Wed/Fri', wednesday, 'Gym Mon/Wed/Fri', 'Today'],
  ['Gym Mon, Wed and Fri at 7pm', wednesday, 'Gym Mon, Wed and Fri', 'Today, 7–8pm'],
  ['Choir every Thursday', wednesday, 'Choir every Thursday', 'Thu 2'],
  [
    'Gym every thu until 26 july 16:15',
    wednesday,
    'Gym every thu until 26 july',
    'Thu 2, 4:15–5:15pm',
  ],
  [
    'Gym every thu 4pm til 6pm until 26 july',
    wednesday,
    'Gym every thu until 26 july',
    'Thu 2, 4–6pm',
  ],
  ['fridays and tuesdays 4pm gym', wednesday, 'Fridays and tuesdays gym', 'Fri 3, 4–5pm'],
  ['Gym tuesdays 4pm', wednesday, 'Gym tuesdays', 'Tue 7, 4–5pm'],
  ['Bins every 2 weeks on friday', wednesday, 'Bins every 2 weeks on friday', 'Fri 3'],
  ['Fridays for Future meeting', wednesday, 'Fridays for Future meeting', 'Today'],
  ['Dentist 13.5. 9.20', wednesday, 'Dentist', 'Mon 13, 9:20–10:20am'],
  ['Read chapter 11.1. 9.20', wednesday, 'Read chapter 11.1. 9.20', 'Today'],
  ['Holiday ’til 6 May', wednesday, 'Holiday', 'Today – Mon 6'],
])('reads "$0" as the event "$2" with the time "$3"', (text, context, name, when) => {
  expect(read(typed(text), context)).toEqual([name, when])
})

test('an event without text has no name', () => {
  expect(read(typed('  '))).toEqual([null, 'Today'])
})

test('a day typed later replaces the picked day, but not the picked time', () => {
  const picked = withSpan(typed('Dinner Friday'), timedSpan('2024-05-04', 1140), wednesday)
  expect(read(picked)).toEqual(['Dinner', 'Sat 4, 7–8pm'])
  expect(read(withText(picked, 'Dinner with Ana Friday'))).toEqual([
    'Dinner with Ana',
    'Sat 4, 7–8pm',
  ])
  expect(read(withText(picked, 'Dinner Monday'))).toEqual(['Dinner', 'Mon 6, 7–8pm'])
})

test('keeps “Friday” in the name if the person says that it isn’t the event’s day', () => {
  const film = typed('Watch Friday Night Lights')
  const kept = withoutWhen(film, readEventDraft(film, wednesday))
  expect(read(kept)).toEqual(['Watch Friday Night Lights', 'Today'])
  expect(read(withText(kept, 'Watch Friday Night Lights tomorrow'))).toEqual([
    'Watch Friday Night Lights',
    'Thu 2',
  ])
})
