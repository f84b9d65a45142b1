/*
 * Checks the Today, Upcoming and No date lists as a person would read them, and the shortened
 * Today list that is shown while tasks are still loading. Most tests build all three lists at a
 * fixed time, then compare an outline of headings and rows. The last two cover which of the first
 * loaded tasks can be shown before the rest arrive.
 */
import { expect, test } from 'vitest'
import { idFrom, type NoteId, type ThingId } from '../../ids/recordId'
import type { TaskRow } from '../taskRow'
import { taskRow } from '../testTaskRow'
import type { TaskList } from './taskList'
import { buildTasksLists, buildTodayBeginning, tasksWithFinalPosition } from './tasksLists'

const NOW = '2026-12-09T12:00:00Z'

/**
 * `doneToday` is null while completed tasks are loading, which counts as having none.
 */
function listsOf(open: TaskRow[], doneToday: TaskRow[] | null = []) {
  const hasDone = doneToday !== null && doneToday.length > 0
  return buildTasksLists({ open, doneToday, hasDone, now: NOW, zone: 'UTC' })
}

/**
 * Reduces each card to strings: the heading first, or an empty string without one, then one string
 * per entry. Lines shown below a task follow it in square brackets.
 */
function outline({ cards }: TaskList) {
  return cards.map(({ head, entries }) => {
    const words = entries.map((entry) => {
      if (entry.kind === 'row') {
        const lines = entry.shownLines.map(({ title }) => title)
        const right = entry.row.right ? ` ${entry.row.right.text}` : ''
        return `${entry.row.title}${right}${lines.length > 0 ? ` [${lines}]` : ''}`
      }
      if (entry.kind === 'note') return `(${entry.title})`
      if (entry.kind === 'words') return entry.headline
      if (entry.kind === 'link') return entry.label
      return `${entry.label}: ${entry.rows.map(({ title }) => title)}`
    })
    return [head ? [head.text, head.sub].filter(Boolean).join(', ') : '', ...words]
  })
}

const due = (dueOn: string, values: Partial<TaskRow> = {}) => ({ dueOn, ...values })

test('shows upcoming tasks on a card for each near day, then for each month', () => {
  const { upcoming } = listsOf([
    taskRow('timed', due('2026-12-10', { dueTime: '09:00' })),
    taskRow('untimed', due('2026-12-10')),
    // The person once moved this task to the top, but it is sorted by its time.
    taskRow(
      'once first',
      due('2026-12-10', { dueTime: '10:00', listSortKey: 'manual:0000000000' }),
    ),
    taskRow('friday', due('2026-12-11')),
    taskRow('later', due('2026-12-20', { dueTime: '08:00' })),
    taskRow('in a week', due('2026-12-16', { createdAt: '2026-10-02T10:00:00Z' })),
    taskRow('older', due('2026-12-16', { listSortKey: 'manual:0000000009' })),
    taskRow('next year', due('2027-01-02')),
  ])
  // The heading of a day card gives the date, so its rows show a time at most. Cards that span
  // several days name the day in each row.
  expect(outline(upcoming)).toEqual([
    ['Tomorrow, Thursday 10 December', 'untimed', 'timed 9am', 'once first 10am'],
    ['Friday, 11 December', 'friday'],
    ['Later this month', 'older Wed 16', 'in a week Wed 16', 'later Sun 20 · 8am'],
    ['January 2027', 'next year Sat 2'],
  ])
  expect(upcoming.cards.map(({ key }) => key)).toEqual([
    'upcoming:day:2026-12-10',
    'upcoming:day:2026-12-11',
    'upcoming:later-this-month',
    'upcoming:month:2027-01',
  ])
  expect(upcoming.emptyLine).toBeNull()
})

test('gives a note with many undated tasks its own card, between the cards of other tasks', () => {
  const createdOn = (day: number, values: Partial<TaskRow> = {}) => ({
    createdAt: `2026-10-0${day}T10:00:00Z`,
    noteCreatedAt: `2026-10-0${day}T09:00:00Z`,
    ...values,
  })
  // The blank title leads to "Untitled note". These values are spread last in `createdOn`, so the
  // note's date is 3 October for all four tasks, whenever each was made.
  const many = {
    noteId: idFrom<NoteId>('many'),
    noteTitle: ' ',
    noteCreatedAt: '2026-10-03T10:00:00Z',
  }
  const { noDate } = listsOf([
    taskRow('oldest', createdOn(1, { noteId: idFrom('a') })),
    taskRow('older', createdOn(2, { noteId: idFrom('a') })),
    taskRow('newest', createdOn(5, { noteId: idFrom('b') })),
    taskRow('further down', createdOn(2, { ...many, anchorStart: 40 })),
    taskRow('higher up', createdOn(2, { ...many, anchorStart: 3 })),
    taskRow('made first', createdOn(1, many)),
    taskRow('moved to the top', createdOn(3, { ...many, sortKey: 'a' })),
  ])
  // The note's card falls between loose tasks of 5 and 2 October. Inside it, the task with a
  // `sortKey` leads although it was made last, then comes the one of 1 October. The two made at
  // the same moment follow their place in the note, 3 before 40.
  expect(outline(noDate)).toEqual([
    ['', 'newest'],
    ['', '(Untitled note)', 'moved to the top', 'made first', 'higher up', 'further down'],
    ['', 'older', 'oldest'],
  ])
  // A loose card is named after its newest task, so "older" gives the key here, not "oldest".
  expect(noDate.cards.map(({ key }) => key)).toEqual([
    'noDate:loose:newest',
    'noDate:note:many',
    'noDate:loose:older',
  ])
})

test('begins today’s list with overdue tasks and ends it with completed ones', () => {
  const { today } = listsOf(
    [
      taskRow('late', due('2026-12-08')),
      taskRow('very late', due('2026-11-08', { dueTime: '09:00' })),
      taskRow('today', due('2026-12-09', { dueTime: '18:30' })),
      taskRow('line', due('2026-12-09', { parentTaskId: idFrom('today'), parentName: 'today' })),
      taskRow('found', { origin: 'found' }),
      taskRow('put off', { origin: 'found', suggestAfter: '2026-12-10T00:00:00Z' }),
    ],
    [taskRow('done', { state: 'done' })],
  )
  // The subtask appears in brackets below its task instead of as a row. "put off" is missing,
  // because its `suggestAfter` is still ahead of `NOW`.
  expect(outline(today)).toEqual([
    ['Overdue', 'very late 8 Nov', 'late Tue'],
    ['Today', 'today 6:30pm [line]', 'Suggested: found'],
    ['', 'Done today: done', 'All done tasks'],
  ])
})

// Overdue goes by the day, not the time: midnight today has passed by noon but still counts as
// today. 01:00 on the 9th in Tokyo is 16:00 on the 8th in UTC, a Tuesday, so that task is overdue.
test.each([
  ['yesterday', due('2026-12-08'), 'overdue', { text: 'Tue', tone: 'overdue' }],
  [
    'today at midnight',
    due('2026-12-09', { dueTime: '00:00' }),
    'today',
    { text: '12am', tone: 'quiet' },
  ],
  [
    'today in Tokyo (yesterday here)',
    due('2026-12-09', { dueTime: '01:00', dueZone: 'Asia/Tokyo' }),
    'overdue',
    { text: 'Tue', tone: 'overdue' },
  ],
])('shows a task due %s as "$2"', (_day, values, kind, right) => {
  const { cards } = listsOf([taskRow('task', values)]).today
  const rows = cards.flatMap(({ entries }) => entries.filter((entry) => entry.kind === 'row'))
  // The array has to match in length too, so the task must appear exactly once.
  expect(rows).toMatchObject([{ row: { kind, right } }])
})

// `classifyTasks` drops the first subtask, as it is shown below its open task. The second has no
// open task to appear under, so its row names the task instead.
test('shows an undated subtask on its own only if its task is completed', () => {
  const line = { parentTaskId: idFrom<ThingId>('list'), parentName: 'Packing' }
  const { noDate } = listsOf([
    taskRow('under an open task', line),
    taskRow('left over', { ...line, parentDone: true }),
  ])
  expect(noDate.cards).toHaveLength(1)
  expect(noDate.cards[0]?.entries).toMatchObject([
    { row: { title: 'left over', taskLine: { id: 'list', text: 'Packing' } } },
  ])
})

test('shows a message in empty lists', () => {
  const { today, upcoming, noDate } = listsOf([], null)
  expect(outline(today)).toEqual([['', 'Nothing due today']])
  expect([today, upcoming, noDate].map(({ emptyLine }) => emptyLine)).toEqual([
    null,
    expect.any(String),
    expect.any(String),
  ])
})

test.each([
  [
    5,
    [
      ['Overdue', 'first Mon', 'untimed Tue', 'timed Tue'],
      ['Today', 'today'],
    ],
  ],
  // `untimed` comes before `timed`, but hasn't been read yet, so neither is shown.
  [2, [['Overdue', 'first Mon']]],
  [1, null],
])(
  'after reading up to %i tasks, shows only those whose position is certain',
  (limit, expected) => {
    // In the order of loading, by due date only. The finished list puts `untimed` before `timed`,
    // which is why a day that may be incomplete can't be shown.
    const open = [
      taskRow('first', due('2026-12-07')),
      taskRow('timed', due('2026-12-08', { dueTime: '09:00' })),
      taskRow('untimed', due('2026-12-08')),
      taskRow('today', due('2026-12-09')),
    ]
    // With a limit of 5, only four tasks come back, so everything is loaded and nothing is cut.
    // With 2, the last day read is the 8th and is dropped. With 1, the only day is dropped, and
    // the empty result gives null.
    const first = tasksWithFinalPosition(open.slice(0, limit), { limit, checklists: new Map() })
    const list = buildTodayBeginning(first, NOW, 'UTC')
    expect(list && outline(list)).toEqual(expected)
  },
)

test('hides a subtask and its task until the positions of both are certain', () => {
  const line = taskRow('line', due('2026-12-06', { parentTaskId: idFrom('list') }))
  const list = taskRow('list', due('2026-12-06'))
  const before = taskRow('before', due('2026-12-05'))
  const after = taskRow('after', due('2026-12-07'))
  const subtask = {
    ...line,
    parentTaskId: idFrom('list'),
    inNote: true,
    ingredientAttributes: null,
  }
  const checklists = new Map([['list', [subtask]]])
  // The limit equals the number of tasks, so more could always follow. The last day is therefore
  // cut each time, which is why "after" never appears.
  const settled = (...first: TaskRow[]) =>
    tasksWithFinalPosition(first, { limit: first.length, checklists }).map(({ id }) => id)
  // The subtask is loaded without its task here, and the task without its subtask in the next
  // case. Either way, the cut moves forward to the start of their day, the 6th.
  expect(settled(before, line, after)).toEqual(['before'])
  expect(settled(before, list, after)).toEqual(['before'])
  expect(settled(before, line, list, after)).toEqual(['before', 'line', 'list'])
})
