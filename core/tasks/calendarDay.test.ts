import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { calendarDayOfTask, tasksByCalendarDay } from './calendarDay'
import { taskRow } from './testTaskRow'

const today = '2026-03-10'
const zone = 'Europe/Berlin'

test.each([
  ['due later', { dueOn: '2026-03-12' }, '2026-03-12'],
  ['overdue', { dueOn: '2026-03-07' }, today],
  ['open, without a due date', {}, null],
  [
    'due at 2am in Tokyo, the evening before in Berlin',
    { dueOn: '2026-03-13', dueTime: '02:00', dueZone: 'Asia/Tokyo' },
    '2026-03-12',
  ],
  [
    'done late, after midnight in Berlin',
    { state: 'done', dueOn: '2026-03-07', stateAt: '2026-03-09T23:30:00Z' },
    today,
  ],
  ['done at an unknown time', { state: 'done', dueOn: '2026-03-07' }, '2026-03-07'],
  ['done, without a due date', { state: 'done', stateAt: '2026-03-08T12:00:00Z' }, '2026-03-08'],
  [
    'in a checklist, done without a due date',
    { state: 'done', stateAt: '2026-03-08T12:00:00Z', parentTaskId: idFrom('list') },
    null,
  ],
] as const)('finds the calendar day of a task %s', (_name, fields, day) => {
  expect(calendarDayOfTask(taskRow('milk', fields), today, zone)?.day ?? null).toBe(day)
})

test('lists a task once if two queries return it', () => {
  const late = taskRow('late', { dueOn: '2026-03-07' })
  const due = taskRow('due', { dueOn: today })
  const undated = taskRow('undated')
  const byDay = tasksByCalendarDay([late, due, undated, late], today, zone)
  expect([...byDay.keys()]).toEqual([today])
  expect(byDay.get(today)?.map(({ task }) => task)).toEqual([late, due])
})
