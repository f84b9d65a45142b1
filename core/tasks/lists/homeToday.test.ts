/*
 * Checks what Home's card for today shows: which tasks and subtasks fit, what it says when nothing
 * is left and how checklists look folded and unfolded. Most cases build rows, pass them to
 * `buildTodayCard` with a fixed time in UTC and read the entries back.
 */
import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { checklistsFromRead, linesUnder } from '../checklists/checklistLines'
import type { SubtaskReadRow } from '../taskRow'
import { taskRow } from '../testTaskRow'
import { buildTodayCard } from './homeToday'
import { notNowUntil } from './notNow'

const today = { dueOn: '2026-12-09' }
const base = { doneToday: [], checklists: null, now: '2026-12-09T12:00:00Z', zone: 'UTC' }

/**
 * The subtask is due today itself, so it takes up room on the card like a task does.
 */
function lineOf(parentTaskId: string, id: string) {
  return taskRow(idFrom(id), {
    ...today,
    parentTaskId: idFrom(parentTaskId),
    parentName: parentTaskId,
  })
}

// Six rows fit, subtasks included. With 3 timed tasks there are 8 rows: the timed ones, a, a1 and
// b fill the card, and b1 and b2 are the 2 hidden. With 5 timed tasks only a still fits, which
// hides 4 of 10.
test.each([
  [1, ['a: a1', 'b: b1,b2'], 0],
  [3, ['a: a1', 'b: '], 2],
  [4, ['a: a1'], 3],
  [5, ['a: '], 4],
])('below %d tasks with a time, Home shows what fits', (timedCount, expected, hidden) => {
  const open = [
    ...Array.from({ length: timedCount }, (_, index) =>
      taskRow(`timed ${index}`, { ...today, dueTime: '09:00' }),
    ),
    taskRow('a', today),
    taskRow('b', today),
    lineOf('a', 'a1'),
    lineOf('b', 'b1'),
    lineOf('b', 'b2'),
  ]
  const card = buildTodayCard({ ...base, open })
  // Leaves out the timed tasks, which all fit in these cases. The titles in the template string
  // are joined by commas, as in "b1,b2".
  const shown = card?.entries
    .filter(({ row }) => row.task.dueTime === null)
    .map(({ row, shownLines }) => `${row.title}: ${shownLines.map(({ title }) => title)}`)
  expect(shown).toEqual(expected)
  expect(card?.hidden).toBe(hidden)
})

test('on a full day, Home leaves out tasks without a time first', () => {
  const open = [
    taskRow('late', { dueOn: '2026-12-08' }),
    ...['a', 'b', 'c', 'd', 'e'].map((id) => taskRow(id, today)),
    taskRow('dentist', { ...today, dueTime: '09:00' }),
  ]
  const card = buildTodayCard({ ...base, open })
  // Seven tasks compete for six places. "e" goes, although "dentist" comes after it in the order.
  expect(card?.entries.map(({ row }) => row.title)).toEqual(['late', 'a', 'b', 'c', 'd', 'dentist'])
})

// Null stands for a query still running, unlike an empty list, which is a finished answer.
test('shows no card until both queries have finished', () => {
  expect(buildTodayCard({ ...base, open: null })).toBeNull()
  expect(buildTodayCard({ ...base, open: [], doneToday: null })).toBeNull()
})

test('says “All done for today” once every task is completed', () => {
  const done = [taskRow('done', { state: 'done' })]
  expect(buildTodayCard({ ...base, open: [], doneToday: done })).toMatchObject({
    entries: [],
    emptyLine: 'All done for today',
    todayKey: '2026-12-09',
  })
})

const line = (id: string, values: Partial<SubtaskReadRow> = {}): SubtaskReadRow => ({
  ...taskRow(idFrom(id), { parentTaskId: idFrom('a') }),
  ingredientAttributes: null,
  inNote: 1,
  ...values,
})

test('shows due dates in a checklist only for open subtasks that aren’t due today', () => {
  const checklists = checklistsFromRead([
    line('last'),
    line('done', { sortKey: 'b', state: 'done', dueOn: '2026-12-10' }),
    line('tomorrow', { sortKey: 'c', dueOn: '2026-12-10' }),
    line('first', { sortKey: 'a', ...today }),
  ])
  const card = buildTodayCard({ ...base, open: [taskRow('a', today)], checklists })
  const [entry] = card?.entries ?? []
  expect(entry?.row.checklist).toMatchObject({ open: 3, total: 4 })
  // "done" is due tomorrow as well but shows no date because it is completed, and "first" shows
  // none because it is due today. "last" sets no sort key and is expected at the end.
  expect(entry && linesUnder(entry, true).map(({ title, right }) => [title, right?.text])).toEqual([
    ['first', undefined],
    ['done', undefined],
    ['tomorrow', 'Tomorrow'],
    ['last', undefined],
  ])
})

test('hides a suggestion after “Not now” until the same day next week', () => {
  expect(notNowUntil('2024-03-10T23:30:00Z', 'UTC')).toBe('2024-03-17T00:00:00.000Z')
  // In Berlin it is already 00:30 on 11 March, so the week ends at midnight on 18 March there,
  // which is 23:00 UTC on the 17th.
  expect(notNowUntil('2024-03-10T23:30:00Z', 'Europe/Berlin')).toBe('2024-03-17T23:00:00.000Z')
})

test('expanding a long checklist doesn’t hide a subtask at its end that is due today', () => {
  // Counting from 10 gives every id two digits, so sorting them as text matches their order.
  const ids = Array.from({ length: 12 }, (_, index) => `line ${index + 10}`)
  const checklists = checklistsFromRead(ids.map((id) => line(id, { sortKey: id })))
  const open = [taskRow('a', today), lineOf('a', 'line 21')]
  const [entry] = buildTodayCard({ ...base, open, checklists })?.entries ?? []
  const titles = (isUnfolded: boolean) =>
    entry && linesUnder(entry, isUnfolded).map(({ title }) => title)
  expect(titles(false)).toEqual(['line 21'])
  expect(titles(true)).toEqual([...ids.slice(0, 10), 'line 21'])
})
