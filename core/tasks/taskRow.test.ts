import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { tasksDoneOnDays } from './lists/doneTasks'
import { subtaskFromRead, type TaskReadRow, taskRowFromRead } from './taskRow'
import { taskRow } from './testTaskRow'

function readRow(values: Partial<TaskReadRow> = {}): TaskReadRow {
  const { parentDone, ingredientArt, ...fields } = taskRow('Garlic')
  return {
    ...fields,
    parentState: null,
    noteContent: 'Two cloves.',
    noteSourceUrl: null,
    noteEnrichment: null,
    noteRecordedMs: null,
    ingredientAttributes: null,
    ...values,
  }
}

test.each<[string, Partial<TaskReadRow>, object]>([
  ['a missing state as open', { state: null, typedTask: '1' }, { state: 'open', typedTask: true }],
  [
    'an unknown origin as none',
    { state: 'done', origin: 'elsewhere' },
    { state: 'done', origin: null },
  ],
  [
    'the text of a note without a title as its title',
    { noteTitle: null },
    { noteTitle: 'Two cloves.' },
  ],
  [
    'whether the parent task is done',
    { parentTaskId: idFrom('list'), parentState: 'done' },
    { parentDone: true },
  ],
  [
    'the painting of an ingredient',
    { ingredientAttributes: '{"ingredientArt":{"name":"Garlic","art":"garlic"}}' },
    { ingredientArt: 'garlic' },
  ],
])('reads %s', (_what, stored, read) => {
  expect(taskRowFromRead(readRow(stored))).toMatchObject(read)
})

test.each([
  ['for another ingredient', '{"ingredientArt":{"name":"Onion","art":"garlic"}}'],
  ['that this app doesn’t have', { ingredientArt: { name: 'Garlic', art: 'toString' } }],
  ['in invalid JSON', '{'],
])('ignores a stored painting %s', (_case, ingredientAttributes) => {
  expect(taskRowFromRead(readRow({ ingredientAttributes }))).not.toHaveProperty('ingredientArt')
})

test('the parent of a subtask is the task it was read for', () => {
  const subtask = subtaskFromRead({ ...readRow(), inNote: 0 }, idFrom('list'))
  expect(subtask).toMatchObject({ parentTaskId: 'list', inNote: false, state: 'open' })
})

test('finds completed tasks by their due day, or by the day of completion if they have none', () => {
  const done = { state: 'done', dueOn: '2024-03-10', dueTime: '01:00' }
  const rows = [
    readRow({ ...done, id: idFrom('due that day') }),
    readRow({ ...done, id: idFrom('due the day before in UTC'), dueZone: 'Asia/Tokyo' }),
    readRow({
      ...done,
      id: idFrom('completed that day'),
      stateAt: '2024-03-10T23:59:59Z',
      dueOn: null,
    }),
  ]
  const kept = tasksDoneOnDays(rows, '2024-03-10', '2024-03-11', 'UTC')
  expect(kept.map(({ id }) => id)).toEqual(['due that day', 'completed that day'])
})
