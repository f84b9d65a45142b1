import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import type { StoredRow } from '../schema/rowTypes'
import type { things } from '../schema/things'
import { nextTaskAfter } from './nextTask'

type Task = StoredRow<typeof things>

const ZONE = 'America/New_York'

function doneTask(row: Partial<Task>): Task {
  const nothing = {
    due_time: null,
    due_zone: null,
    parent_entity_id: null,
    sort_key: null,
    state: 'done',
  }
  return { id: 'task', name: 'Rent', kind: 'task', ...nothing, ...row } as Task
}

function nextOf(
  task: Task,
  subtasks: Task[] = [],
  before: Pick<Task, 'state'> = { state: 'open' },
) {
  const now = '2031-03-01T00:00:00.000000Z'
  const when = { now, madeAt: now, zone: ZONE }
  const series = { task, before, subtasks, links: [], filings: [], earlierNext: null }
  return nextTaskAfter(series, when)?.tasks
}

test.each([
  ['early', 'FREQ=WEEKLY', '2031-01-31', '2031-01-30T20:00:00Z', '2031-02-07'],
  ['late', 'FREQ=DAILY', '2031-01-28', '2031-01-31T20:00:00Z', '2031-02-01'],
  // 3 a.m. in UTC is still the previous evening in New York.
  ['late at night', 'FREQ=DAILY', '2031-01-30', '2031-02-01T03:00:00Z', '2031-02-01'],
  ['on the 31st', 'FREQ=MONTHLY', '2031-01-31', '2031-01-31T20:00:00Z', '2031-02-28'],
  [
    'on the last day of February, if due on the 31st of each month',
    'FREQ=MONTHLY;BYMONTHDAY=31',
    '2031-02-28',
    '2031-02-28T20:00:00Z',
    '2031-03-31',
  ],
])('repeats a task finished %s', (_when, recurrence, due_on, state_at, next) => {
  expect(nextOf(doneTask({ recurrence, due_on, state_at }))).toMatchObject([
    { due_on: next, state: 'open', recurring_parent_id: 'task' },
  ])
})

test.each([
  ['the next morning', '2031-01-31T13:00:00Z', '2031-01-31'],
  ['at 9pm the next day', '2031-02-01T02:00:00Z', '2031-02-01'],
  ['on the morning of the due date', '2031-01-30T13:00:00Z', '2031-01-31'],
])('repeats a pill for 8pm that is ticked %s', (_when, state_at, next) => {
  const pill = { recurrence: 'FREQ=DAILY', due_on: '2031-01-30', due_time: '20:00', state_at }
  expect(nextOf(doneTask(pill))).toMatchObject([{ due_on: next, due_time: '20:00' }])
})

test.each([
  [
    'on the 30th in Los Angeles (task) and the 31st in New York (person)',
    'America/Los_Angeles',
    '22:00',
    '2031-01-31T05:30:00Z',
    '2031-01-31',
  ],
  [
    'on the 31st in Tokyo (task) and the 30th in New York (person)',
    'Asia/Tokyo',
    '09:00',
    '2031-01-31T01:00:00Z',
    '2031-02-01',
  ],
])(
  'uses the task’s time zone, not the person’s, to repeat a task finished %s',
  (_when, due_zone, due_time, state_at, next) => {
    const task = doneTask({
      recurrence: 'FREQ=DAILY',
      due_on: '2031-01-30',
      due_time,
      due_zone,
      state_at,
    })
    expect(nextOf(task)).toMatchObject([{ due_on: next }])
  },
)

test('a task that only got its repeat after it was done doesn’t come again in the past', () => {
  const done = { due_on: '2031-01-03', state_at: '2031-01-03T20:00:00Z', recurrence: 'FREQ=WEEKLY' }
  expect(nextOf(doneTask(done), [], { state: 'done' })).toMatchObject([{ due_on: '2031-03-07' }])
})

test('keeps the day of the month in the rule if the next month is shorter', () => {
  const rent = { due_on: '2031-01-31', state_at: '2031-01-31T20:00:00Z' }
  const [next] = nextOf(doneTask({ ...rent, recurrence: 'FREQ=MONTHLY' })) ?? []
  expect(next?.recurrence).toBe('FREQ=MONTHLY;INTERVAL=1;BYMONTHDAY=31')
})

test('keeps the distance between the due dates of a task and its subtask', () => {
  const task = doneTask({
    recurrence: 'FREQ=WEEKLY',
    due_on: '2031-01-31',
    state_at: '2031-01-31T20:00:00Z',
  })
  const line = doneTask({
    id: idFrom('line'),
    parent_entity_id: idFrom('task'),
    due_on: '2031-01-29',
  })
  const [next, nextLine] = nextOf(task, [line]) ?? []
  expect(nextLine).toMatchObject({ due_on: '2031-02-05', parent_entity_id: next?.id })
})

test('keeps the order of subtasks', () => {
  const task = doneTask({
    recurrence: 'FREQ=WEEKLY',
    due_on: '2031-01-31',
    state_at: '2031-01-31T20:00:00Z',
  })
  const names = ['Boots', 'Shin pads', 'Water', 'Towel', 'Snack']
  const lines = names.map((name, minute) =>
    doneTask({ id: idFrom(name), name, created_at: `2031-01-30T10:0${minute}:00Z` }),
  )
  const [, ...copies] = nextOf(task, lines.reverse()) ?? []
  copies.sort((a, b) => ((a.sort_key ?? '') < (b.sort_key ?? '') ? -1 : 1))
  expect(copies.map(({ name }) => name)).toEqual(names)
})
