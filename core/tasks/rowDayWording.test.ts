import { expect, test } from 'vitest'
import { rowDayWording } from './rowDayWording'

const TODAY = '2025-02-05'

test.each([
  ['2025-02-04', { text: 'Tue', tone: 'overdue' }],
  ['2024-02-04', { text: '4 Feb 2024', tone: 'overdue' }],
  [TODAY, { text: 'Today · 9am', tone: 'quiet' }],
  ['2025-02-06', { text: 'Tomorrow · 9am', tone: 'quiet' }],
  ['2025-02-12', { text: 'Wed 12 · 9am', tone: 'quiet' }],
  ['2025-03-12', { text: 'Wed 12 Mar · 9am', tone: 'quiet' }],
  ['2026-02-12', { text: 'Thu 12 Feb 2026 · 9am', tone: 'quiet' }],
  ['2024-02-30', null],
])('describes the due date %s at 9am', (key, words) => {
  expect(rowDayWording({ key, time: '09:00' }, TODAY)).toEqual(words)
})
