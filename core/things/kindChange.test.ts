import { expect, test } from 'vitest'
import { kindChangeRefusal, kindChangeRefusalMessage } from './kindChange'
import type { ThingKind } from './thingKinds'

test('allows products to become tasks, but no other change of kind', () => {
  const refusal = (from: ThingKind, to: ThingKind) =>
    kindChangeRefusal({ from, to }, { kind: from, state: null })
  expect(refusal('product', 'task')).toBeNull()
  expect(refusal('task', 'product')?.code).toBe('not_allowed')
  expect(refusal('product', 'book')?.code).toBe('not_allowed')
})

test.each([
  ['An article cannot become a task.', { code: 'not_allowed', from: 'article_paper', to: 'task' }],
  ['It is an organisation now.', { code: 'kind_moved', kind: 'org' }],
  ['It is marked owned, and a task cannot be.', { code: 'has_state', state: 'owned', to: 'task' }],
  ['Its note already has the task “Lamp”.', { code: 'already_a_task', name: 'Lamp' }],
] as const)('explains why a thing can’t change its kind: “%s”', (message, refusal) => {
  expect(kindChangeRefusalMessage(refusal)).toBe(message)
})
