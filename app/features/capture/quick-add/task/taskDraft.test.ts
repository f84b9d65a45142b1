import { afterAll, beforeAll, expect, test, vi } from 'vitest'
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
])(
  'with Friday as the default day, shows the day of the task "$0" as "$1"',
  (text, ...chipAndLit) => {
    expect(read(typed(text), fridayByDefault)).toEqual(chipAndLit)
  },
)

test('shows no day for a task without one', () => {
  expect(read(typed('call Ana'))).toEqual([null])
})

test('ignores the words of a removed date until they are typed again', () => {
  const friday = typed('Friday dinner\nwith Ana at 8')
  const off = withoutDay(friday, readDraft(friday, fridayByDefault))
  expect(read(off, fridayByDefault)).toEqual([null])
  expect(readDraft(off, fridayByDefault).name).toBe('Friday dinner with Ana at 8')
  expect(read(withText(off, 'Friday dinner with Ana at 8 tomorrow'), fridayByDefault)).toEqual([
    'Tomorrow',
    'tomorrow',
  ])
  const changed = withText(off, 'dinner with Ana')
  expect(read(withText(changed, 'Friday dinner with Ana'))).toEqual(['Fri 3', 'Friday'])
})
