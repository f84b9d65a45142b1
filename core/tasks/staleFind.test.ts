import { expect, test } from 'vitest'
import { isStaleFind } from './staleFind'
import { isHiddenFromLists } from './taskOrigin'

// AI found this task in a note.
const foundTask = { origin: 'found', createdAt: '2026-10-01T10:00:00Z', dueOn: null } as const

const note = { createdAt: '2026-10-01T10:00:00Z' }

test.each([
  ['found 31 days after its note was written', { createdAt: '2026-11-01T10:00:01Z' }],
  ['due 31 days before it was found', { dueOn: '2026-08-31' }],
  [
    // `TASK_ORIGIN_MIGRATION_DAY` is 16 September 2026.
    'found before TASK_ORIGIN_MIGRATION_DAY, and due 31 days before that day',
    { createdAt: '2026-01-01', dueOn: '2026-08-16' },
  ],
])('leaves out a task %s', (_case, changes) => {
  expect(isStaleFind({ ...foundTask, ...changes }, note)).toBe(true)
})

test.each([
  ['found in a new note', {}],
  ['due 30 days before it was found', { dueOn: '2026-09-01' }],
  [
    'found before TASK_ORIGIN_MIGRATION_DAY, and due 30 days before that day',
    { createdAt: '2026-01-01', dueOn: '2026-08-17' },
  ],
  ['found at an unknown time', { createdAt: null, dueOn: '2020-01-01' }],
  ['made by the person', { origin: 'person' as const, dueOn: '2020-01-01' }],
])('lists a task %s', (_case, changes) => {
  expect(isStaleFind({ ...foundTask, ...changes }, note)).toBe(false)
})

test('hides an imported task from lists until the person changes one of its subtasks', () => {
  expect(isHiddenFromLists('imported')).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', 'imported'])).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', 'person'])).toBe(false)
  expect(isHiddenFromLists('found')).toBe(false)
})
