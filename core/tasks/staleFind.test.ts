import { expect, test } from 'vitest'
import { isStaleFind } from './staleFind'
import { isHiddenFromLists } from './taskOrigin'

const find = { origin: 'found', createdAt: '2026-10-01T10:00:00Z', dueOn: null } as const

test.each([
  ['found by AI in a new note', find, false],
  [
    'found 31 days after its note was written',
    { ...find, createdAt: '2026-11-01T10:00:01Z' },
    true,
  ],
  ['due 31 days before it was found', { ...find, dueOn: '2026-08-31' }, true],
  ['due 30 days before it was found', { ...find, dueOn: '2026-09-01' }, false],
  [
    'found in January, due 31 days before the migration',
    { ...find, createdAt: '2026-01-01', dueOn: '2026-08-16' },
    true,
  ],
  [
    'found in January, due 30 days before the migration',
    { ...find, createdAt: '2026-01-01', dueOn: '2026-08-17' },
    false,
  ],
  ['found at an unknown time', { ...find, createdAt: null, dueOn: '2020-01-01' }, false],
  ['made by the person', { ...find, origin: 'person' as const, dueOn: '2020-01-01' }, false],
])('a task %s is stale: $2', (_case, task, stale) => {
  expect(isStaleFind(task, { createdAt: '2026-10-01T10:00:00Z' })).toBe(stale)
})

test('hides imported tasks from lists until the person changes one', () => {
  expect(isHiddenFromLists('imported')).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', 'imported'])).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', null])).toBe(false)
  expect(isHiddenFromLists('found')).toBe(false)
})
