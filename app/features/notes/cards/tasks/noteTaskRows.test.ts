import type { SubNote } from '@fendles/client/reads/notes/subNotes'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { checklistsFromRead } from '@fendles/core/tasks/checklists/checklistLines'
import type { SubtaskReadRow, TaskRow } from '@fendles/core/tasks/taskRow'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { checkboxOffer } from './checkboxOffer'
import { distinctTasks } from './distinctTasks'
import { isDone, noteTaskRows, onlyChecklistOf, type TaskOnNote } from './noteTaskRows'

const NOW = new Date('2026-10-05T12:00:00Z')
const [YESTERDAY, TODAY, TOMORROW] = ['2026-10-04', '2026-10-05', '2026-10-06']

type Given = Partial<Parameters<typeof noteTaskRows>[0]>

const rowsOf = (given: Given) =>
  noteTaskRows({
    tasks: [],
    subNotes: [],
    checklists: new Map(),
    noteContent: '',
    now: NOW,
    zone: 'UTC',
    ...given,
  })

const onNote = (given: Given) =>
  rowsOf(given).filter((row): row is TaskOnNote => row.kind === 'task')

const subNote = (title: string, status = 'open') =>
  ({ id: title, title, content: '', status, dueAt: null, scheduledFor: null }) as SubNote

const foundTask = (text: string, name: string, values: Partial<TaskRow> = {}) => {
  const start = text.indexOf(name)
  return taskRow(idFrom(name), {
    origin: 'found',
    ...anchorize(text, start, start + name.length),
    ...values,
  })
}

test('sorts open tasks by the person’s order and then by day, and completed ones last', () => {
  const tasks = [
    taskRow('A', { sortKey: 'b' }),
    taskRow('B', { dueOn: TOMORROW }),
    taskRow('C', { sortKey: 'a' }),
    taskRow('D', { state: 'done', dueOn: YESTERDAY }),
    taskRow('F', { dueOn: TODAY, dueTime: '09:00' }),
    taskRow('G', { dueOn: TODAY }),
    taskRow('H', { state: 'done' }),
  ]
  const subNotes = [subNote('E'), subNote('I', 'done')]
  const titles = rowsOf({ tasks, subNotes }).map((row) =>
    row.kind === 'note' ? row.title : row.listRow.title,
  )
  expect(titles.join('')).toBe('CAGFBEDHI')
})

test.each<[string, Partial<TaskRow>, string | undefined, string | undefined]>([
  ['an overdue task', { dueOn: YESTERDAY }, 'Sun', 'overdue'],
  [
    'a task that was already late when it was found',
    { dueOn: '2026-07-01', origin: 'found' },
    '1 Jul',
    'quiet',
  ],
  ['a task done today', { state: 'done', stateAt: `${TODAY}T08:00:00Z` }, 'Done today', 'quiet'],
  ['a task done at an unknown time', { state: 'done' }, 'Done', 'quiet'],
  ['a task without a day', {}, undefined, undefined],
])('labels %s', (_, values, text, tone) => {
  const [task] = onNote({ tasks: [taskRow('task', values)] })
  expect([task?.listRow.right?.text, task?.listRow.right?.tone]).toEqual([text, tone])
})

test('finds the words of a task in the note, unless they were removed', () => {
  const list = { parentTaskId: 'Market', text: 'Fish', inNote: 1, state: 'done' }
  const checklists = checklistsFromRead([list as SubtaskReadRow])
  const text = 'Fruit:\n- [ ] Plums\n\nCall Ana\n- [x] Fish'
  const tasks = [
    foundTask('So: Call Ana', 'Call Ana'),
    foundTask('Sweep', 'Sweep'),
    // This checklist has no heading, so it is found by its first line, "Fish".
    taskRow('Market'),
  ]
  const rows = onNote({ tasks, checklists, noteContent: text })
  expect(rows.map(({ range }) => range && text.slice(range.start, range.end))).toEqual([
    'Call Ana',
    null,
    'Fish',
  ])
  // Only the checklist has a ticked box that can be cleared.
  expect(rows.map(({ canReset }) => canReset)).toEqual([false, false, true])
})

test('if a task was found twice, keeps the one that names a person', () => {
  const text = 'Call Ana about Porto'
  const twice = (name: string) => foundTask(text, text, { id: idFrom<ThingId>(name), text: name })
  const names = (...tasks: TaskRow[]) => distinctTasks(tasks).map((task) => task.text)
  expect(names(twice('Call her'), taskRow('Sweep'), twice('Call Ana'))).toEqual([
    'Call Ana',
    'Sweep',
  ])
  expect(names(twice('Call Ana'), twice('Call her soon'))).toEqual(['Call Ana'])
  expect(names(twice('Позвонить Анне'), twice('Позвонить ей скоро'))).toEqual(['Позвонить Анне'])
  expect(names(taskRow('1', { text: 'Sweep' }), taskRow('2', { text: 'Sweep' }))).toHaveLength(2)
})

const LIST = 'Saturday\n\nAfter lunch:\n* Call Ana\nSweep'

test.each([
  ['a list of tasks', LIST, 2],
  ['a list with other text', `${LIST}\nIt was a fine day`, 0],
  ['a list that already has a checkbox', `${LIST}\n[ ] Cook`, 0],
  ['a list with a task that is only part of its line', LIST.replace('Sweep', 'Sweep the floor'), 0],
])('counts the tasks that could become checkboxes in %s', (_, noteContent, count) => {
  const tasks = [foundTask(LIST, 'Call Ana'), foundTask(LIST, 'Sweep', { origin: 'person' })]
  const open = onNote({ tasks, noteContent }).filter((row) => !isDone(row))
  expect(checkboxOffer({ title: 'Saturday', noteContent }, open)).toHaveLength(count)
  // Checkboxes are only offered if AI found at least one of the tasks.
  const addedByPerson = open.filter(({ listRow }) => !listRow.found)
  expect(checkboxOffer({ title: 'Saturday', noteContent }, addedByPerson)).toEqual([])
})

test('unfolds a checklist that is the note’s only task', () => {
  const line = { parentTaskId: 'Party', text: 'Cake', inNote: 1, state: 'open' }
  const checklists = checklistsFromRead([line as SubtaskReadRow])
  const only = (...names: string[]) =>
    onlyChecklistOf(rowsOf({ tasks: names.map((name) => taskRow(idFrom(name))), checklists }))
  expect([only('Party'), only('Party', 'Sweep'), only('Sweep')]).toEqual(['Party', null, null])
})
