import { expect, test } from 'vitest'
import { daysWith, event, task } from '../testDays'
import { dayInMonth, yearHeat } from './yearHeat'

const TODAY = '2026-03-03'

test('days are the stronger the more they hold, and a month counts an event once', () => {
  const days = daysWith({
    todayKey: TODAY,
    events: [event('Fair', '2026-03-01 to 2026-03-03')],
    tasks: [task('Call', '2026-02-10')],
    savedNotes: { '2026-03-02': 2, '2026-03-03': 3 },
  })
  const [january, february, march] = yearHeat(2026, days, TODAY)
  expect(march?.days.slice(0, 4).map(({ heat }) => heat)).toEqual([1, 2, 3, 0])
  expect([january, february, march].map((month) => month?.spoken)).toEqual([
    'JAN, nothing',
    'FEB, nothing',
    'MAR, this month, 1 event, 1 task, 5 notes',
  ])
  expect(march?.firstColumn).toBe(6)
})

test('what isn’t known yet is not said to be nothing', () => {
  expect(yearHeat(2026, null, TODAY)[1]?.spoken).toBe('FEB')
})

test('a month opens at the day where one was, or at its first', () => {
  expect(dayInMonth('2025-03', '2025-03-14')).toBe('2025-03-14')
  expect(dayInMonth('2025-03', '2025-02-14')).toBe('2025-03-01')
})
