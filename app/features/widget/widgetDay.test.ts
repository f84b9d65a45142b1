import { idFrom } from '@fendles/core/ids/recordId'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { widgetDay } from './widgetDay'

const today = { dueOn: '2026-12-09' }
const base = { done: [], savedNotes: 0, now: '2026-12-09T12:00:00Z', zone: 'UTC' }

test('lists overdue tasks first, and names the task that a checklist line belongs to', () => {
  const open = [
    taskRow('Pack', { ...today, dueTime: '07:45' }),
    taskRow('Socks', { ...today, parentTaskId: idFrom('Pack'), parentName: 'Pack' }),
    taskRow('Pay', { dueOn: '2026-12-08' }),
    taskRow('Next week', { dueOn: '2026-12-16' }),
  ]
  expect(widgetDay({ ...base, open, savedNotes: 2 })).toMatchObject({
    tasks: [
      { title: 'Pay', when: 'Tue', isLate: true, listName: null },
      { title: 'Socks', when: 'Today', isLate: false, listName: 'Pack' },
      { title: 'Pack', when: '7:45am' },
    ],
    counts: '1 overdue · 2 today · 2 notes saved',
    emptyLine: null,
  })
})

test('also counts tasks that the widget has no room for', () => {
  const open = Array.from({ length: 1200 }, (_, index) => taskRow(`${index}`, today))
  const { tasks, counts } = widgetDay({ ...base, open })
  expect([tasks.length, counts]).toEqual([8, '1,200 today'])
})
