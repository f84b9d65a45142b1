import { expect, test } from 'vitest'
import { isStaleFind } from './staleFind'
import { isHiddenFromLists } from './taskOrigin'

const find = { origin: 'found', createdAt: '2026-10-01T10:00:00Z', dueOn: null } as const

test.each([
  ['made in time', find, false],
  ['made 31 days after its note', { ...find, createdAt: '2026-11-01T10:00:01Z' }, true],
  ['due 31 days before it was made', { ...find, dueOn: '2026-08-31' }, true],
  ['due 30 days before it was made', { ...find, dueOn: '2026-09-01' }, false],
  ['old, due long ago', { ...find, createdAt: '2026-01-01', dueOn: '2026-08-16' }, true],
  ['old, due not so long ago', { ...find, createdAt: '2026-01-01', dueOn: '2026-08-17' }, false],
  ['of unknown age', { ...find, createdAt: null, dueOn: '2020-01-01' }, false],
  ["the person's own", { ...find, origin: 'person' as const, dueOn: '2020-01-01' }, false],
])('a task found by AI, %s, is stale: $2', (_case, task, stale) => {
  expect(isStaleFind(task, { createdAt: '2026-10-01T10:00:00Z' })).toBe(stale)
})

test('hides imported tasks from lists until the person changes one', () => {
  expect(isHiddenFromLists('imported')).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', 'imported'])).toBe(true)
  expect(isHiddenFromLists('imported', ['imported', null])).toBe(false)
  expect(isHiddenFromLists('found')).toBe(false)
})
