import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { repeatChipLabel } from '../../chips/repeatChipLabel'
import { withText } from '../withText'
import {
  EMPTY_DRAFT,
  type ReadingContext,
  readDraft,
  type TaskDraft,
  withoutDay,
} from './taskDraft'

// A Wednesday at 10 am in Berlin.
beforeAll(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-05-01T08:00:00Z') }))
afterAll(() => vi.useRealTimers())

const wednesday: ReadingContext = { today: '2024-05-01', zone: 'Europe/Berlin', startDay: null }
const fridayByDefault: ReadingContext = { ...wednesday, startDay: '2024-05-03' }

function read(draft: TaskDraft, context = wednesday): [string | null, ...string[]] {
  const { dayLabel, lit } = readDraft(draft, context)
  return [dayLabel, ...lit.map(({ start, end }) => draft.text.slice(start, end))]
}
const typed = (text: string) => withText(EMPTY_DRAFT, text)

test.each<[string, string, ...string[]]>([
  ['call Ana friday 5pm', 'Fri 3, 5pm', 'friday 5pm'],
  ['Friday dinner with Ana at 8', 'Fri 3, 8pm', 'Friday', 'at 8'],
  ['pay rent tomorrow', 'Tomorrow', 'tomorrow'],
  ['call at 5, lunch friday', 'Fri 3', 'friday'],
  ['call Ana 5pm', 'Today, 5pm', '5pm'],
])('highlights the date in the task "$0", and shows it as "$1"', (text, ...chipAndLit) => {
  expect(read(typed(text))).toEqual(chipAndLit)
})

test.each<[string, string, ...string[]]>([
  ['call Ana 5pm', 'Fri 3, 5pm', '5pm'],
  ['call Ana', 'Fri 3'],
  ['call Ana tomorrow', 'Tomorrow', 'tomorrow'],
  ['inspect plots 10-12', 'Fri 3'],
])(
  'with Friday as the default day, shows the day of the task "$0" as "$1"',
  (text, ...chipAndLit) => {
    expect(read(typed(text), fridayByDefault)).toEqual(chipAndLit)
  },
)

test.each([
  ['Take out the bins every Thursday 7am', 'Tomorrow, 7am', 'Every Thursday', 'every Thursday 7am'],
  ['Standup every weekday 9:30', 'Tomorrow, 9:30am', 'Every weekday', 'every weekday 9:30'],
  ['School bus 7:45 every weekday', 'Tomorrow, 7:45am', 'Every weekday', '7:45 every weekday'],
  ['Pills at 7 every morning', 'Tomorrow, 7am', 'Every day', 'at 7 every morning'],
  ['Lunch box every Wednesday', 'Today', 'Every Wednesday', 'every Wednesday'],
  ['Lunch box every Wednesday 7am', 'Wed 8, 7am', 'Every Wednesday', 'every Wednesday 7am'],
  [
    'Swim every Tue, Thu and Sat 16:00',
    'Tomorrow, 4pm',
    'Every Tue, Thu, Sat',
    'every Tue, Thu and Sat 16:00',
  ],
  ['Pills every morning at 7', 'Tomorrow, 7am', 'Every day', 'every morning at 7'],
  ['Bins every other Monday', 'Mon 6', 'Every 2 weeks on Mon', 'every other Monday'],
  ['Call Ana every 2 weeks on Friday', 'Fri 3', 'Every 2 weeks on Fri', 'every 2 weeks on Friday'],
  ['Pay rent 5th of every month', 'Sun 5', 'Monthly on the 5th', '5th of every month'],
  ['Water the plants every three days', 'Today', 'Every 3 days', 'every three days'],
  ['Choir every Thursday in the church', 'Tomorrow', 'Every Thursday', 'every Thursday'],
  ['Birthday Leo 13 June every year', 'Thu 13 Jun', 'Every year', '13 June every year'],
  ['Birthday Leo 13.06. every year', 'Thu 13 Jun', 'Every year', '13.06. every year'],
])('makes "%s" a task for %s that repeats: %s', (text, day, repeat, lit) => {
  const reading = readDraft(typed(text), wednesday)
  const words = reading.lit.map(({ start, end }) => text.slice(start, end)).join(' … ')
  expect([reading.dayLabel, repeatChipLabel(reading.repeat, reading.saysRepeat), words]).toEqual([
    day,
    repeat,
    lit,
  ])
})

test.each([
  ['Call Ana friday', 'Repeat'],
  ['Pills every day until friday', 'Only once'],
  ['Book club every second friday of the month', 'Only once'],
  ['Swim every monday at 4 and friday at 5', 'Only once'],
  ['Gym every other weekday, from friday', 'Only once'],
])('doesn’t repeat the task "%s", and says "%s"', (text, label) => {
  const { dayLabel, repeat, saysRepeat } = readDraft(typed(text), wednesday)
  const shown = [dayLabel !== null, repeat, repeatChipLabel(repeat, saysRepeat)]
  expect(shown).toEqual([true, null, label])
})

test('prefers the repeat that was chosen, and removes it with the day', () => {
  const weekly = typed('Bins every thursday')
  const chosen = { ...weekly, repeat: 'FREQ=DAILY;INTERVAL=1' }
  expect(readDraft(chosen, wednesday).repeat).toBe('FREQ=DAILY;INTERVAL=1')
  expect(readDraft({ ...weekly, repeat: null }, wednesday).repeat).toBeNull()
  const off = withoutDay(chosen, readDraft(chosen, wednesday))
  expect(readDraft(off, wednesday)).toMatchObject({ dayLabel: null, repeat: null })
})

test('shows no day for a task without one', () => {
  expect(read(typed('call Ana'))).toEqual([null])
})

test('ignores the words of a removed date until they are typed again', () => {
  const friday = typed('Friday dinner\nwith Ana at 8')
  const off = withoutDay(friday, readDraft(friday, fridayByDefault))
  expect(read(off, fridayByDefault)).toEqual([null])
  expect(readDraft(off, fridayByDefault).name).toBe('Friday dinner with Ana at 8')
  expect(read(withText(off, 'Friday dinner with Ana at 8 tomorrow'), fridayByDefault)).toEqual([
    'Tomorrow, 8pm',
    'at 8 tomorrow',
  ])
  const changed = withText(off, 'dinner with Ana')
  expect(read(withText(changed, 'Friday dinner with Ana'))).toEqual(['Fri 3', 'Friday'])
})

test('reads a removed day again once it is part of a longer phrase', () => {
  const friday = typed('Dinner friday')
  const off = withoutDay(friday, readDraft(friday, wednesday))
  expect(read(off)).toEqual([null])
  expect(read(withText(off, 'Dinner friday 7pm'))).toEqual(['Fri 3, 7pm', 'friday 7pm'])
})

test('isn’t due on a past day', () => {
  expect(read(typed('Fix the bug from yesterday'))).toEqual([null])
  // The box was opened on the calendar's page of that day, before midnight.
  expect(read(typed('call Ana'), { ...wednesday, startDay: '2024-04-30' })).toEqual([null])
})

test('keeps the time zone that the text names, and shows the time in the person’s own', () => {
  const { day, dayLabel } = readDraft(typed('Call the bank friday 9am New York time'), wednesday)
  expect(day).toEqual({ dueOn: '2024-05-03', dueTime: '09:00', dueZone: 'America/New_York' })
  expect(dayLabel).toBe('Fri 3, 3pm')
})
