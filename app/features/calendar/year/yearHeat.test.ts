import { expect, test } from 'vitest'
import { daysWith, event, task } from '../testDays'
import { dayInMonth, yearHeat } from './yearHeat'

const TODAY = '2026-03-03'

test('colours fuller days more strongly, and counts a multi-day event once per month', () => {
  const days = daysWith({
    todayKey: TODAY,
    events: [event('Fair', '2026-03-01 to 2026-03-03')],
    tasks: [task('Overdue, so listed today', '2026-02-10')],
    savedNotes: { '2026-03-02': 2, '2026-03-03': 3 },
  })
  const [january, february, march] = yearHeat(2026, days, TODAY)
  expect(march?.days.slice(0, 4).map(({ heat }) => heat)).toEqual([1, 2, 3, 0])
  expect([january, february, march].map((month) => month?.spokenLabel)).toEqual([
    'JAN, nothing',
    'FEB, nothing',
    'MAR, this month, 1 event, 1 task, 5 notes',
  ])
  expect(march?.firstColumn).toBe(6)
})

test('doesn’t say that a month is empty before its days have loaded', () => {
  expect(yearHeat(2026, null, TODAY)[1]?.spokenLabel).toBe('FEB')
})

test('keeps the selected day when its month is chosen, and opens other months at their first day', () => {
  expect(dayInMonth('2025-03', '2025-03-14')).toBe('2025-03-14')
  expect(dayInMonth('2025-03', '2025-02-14')).toBe('2025-03-01')
})
